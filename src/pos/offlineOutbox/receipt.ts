import type { CompanySettings } from '../../foundation/backend/schema'
import type { InvoiceTotals } from '../../foundation/tax/invoiceMaths'
import { zatcaQrValue } from '../../foundation/tax/zatcaQr'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { num } from '../../foundation/text/numbers'
import type { PaidSettlement } from './cart'
import type { PosInvoice, PosInvoiceLine } from './posInvoice'

interface ReceiptLine {
  name: string
  qty: number
  price: number
  net: number
  vat: number
  /** With VAT. */
  total: number
  rate: number
}

/** What a receipt says. It is stored with its sale, so that it can be printed again as it was. */
export interface ReceiptModel {
  company: Record<'name' | 'vat' | 'cr' | 'address' | 'phone' | 'logo', string>
  /** Empty until there is one. */
  number: string
  date: string
  /** ISO time of the sale. */
  timestamp: string
  cashier: string
  /** Its number. */
  shift: string
  customer: string
  /** Older receipts have none. */
  customerVat?: string
  lines: ReceiptLine[]
  totals: InvoiceTotals['totals']
  cash: number
  card: number
  tendered: number
  change: number
  /** The minute of the sale on the company's clock. */
  shown?: string
  /** The sale waits on the device; its number isn't the invoice's. */
  provisional?: boolean
}

interface Sold {
  invoice: Pick<PosInvoice, 'number' | 'date' | 'customer_name' | 'customer_tax_number'>
  breakdown: InvoiceTotals<PosInvoiceLine>
  settle: PaidSettlement
  shift?: { number: string } | null
  cashier?: string
  company?: Partial<CompanySettings> | null
  timestamp: string
}

export function buildReceiptModel({ invoice, breakdown, settle, shift, cashier, company, timestamp }: Sold) {
  const model: ReceiptModel = {
    company: {
      name: company?.company_name ?? '',
      vat: company?.tax_number ?? '',
      cr: company?.cr_number ?? '',
      address: company?.national_address || company?.address || '',
      phone: company?.phone ?? '',
      logo: company?.logo ?? '',
    },
    number: invoice.number ?? '',
    date: invoice.date,
    timestamp,
    cashier: cashier ?? '',
    shift: shift?.number ?? '',
    customer: invoice.customer_name,
    customerVat: invoice.customer_tax_number,
    lines: breakdown.lines.map(line => ({
      name: line.description || line.item_code,
      qty: num(line.qty),
      price: num(line.unit_price),
      net: line.subtotalAfterDiscount,
      vat: line.taxAmount,
      total: line.totalWithTax,
      rate: line.tax_rate,
    })),
    totals: breakdown.totals,
    cash: settle.cashBooked,
    card: settle.cardBooked,
    tendered: settle.tendered,
    change: settle.change,
  }
  return model
}

/** Of a time, as receipts show it. */
export const receiptMinute = (timestamp: string | Date): string => riyadhTimestamp(timestamp).slice(0, 16)

/** What the QR code of a receipt says, as on every tax invoice. */
export const receiptQrValue = ({ company, timestamp, totals }: ReceiptModel): string =>
  zatcaQrValue({
    sellerName: company.name,
    vatNumber: company.vat,
    timestamp,
    total: totals.total,
    vatTotal: totals.vat,
  })
