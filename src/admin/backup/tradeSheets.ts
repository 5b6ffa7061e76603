import type {
  Customer,
  InvoiceNote,
  PurchaseBill,
  PurchaseReturn,
  SalesInvoice,
  Supplier,
} from '../../foundation/backend/schema'
import { functionalAmountOf } from '../../foundation/tax/currency'
import { fromHalalas, invoiceLines, lineNet, type PricedLine, toHalalas } from '../../foundation/tax/invoiceMaths'
import { num, roundCents } from '../../foundation/text/numbers'
import { byCodeAndName, byDate } from './sheetOrder'
import { BACKUP_COLOURS, type BackupSheetSpec, type ColumnOf, isCancelled, sheetOf } from './sheetSpec'
import type { MainRows } from './tables'

const tab = BACKUP_COLOURS.azure

// All amounts are in riyals, whatever currency a document is written in, so that the sheets add up to the reports.
const total = (document: object) => functionalAmountOf(document)
const subtotal = (document: object) => functionalAmountOf(document, 'subtotal')
const vatTotal = (document: object) => functionalAmountOf(document, 'vat_total')

/** Marks invoices that were taken back whole, with their credit notes: they count nowhere, as in the sales report. */
export function markCancelled(data: MainRows): MainRows {
  const credits = new Set(data.invoiceNotes.filter(note => note.type === 'credit' && !note.debit_note_id))
  const credited = new Map<string, number>()
  for (const note of credits) {
    credited.set(note.invoice_id, (credited.get(note.invoice_id) ?? 0) + toHalalas(note.total))
  }
  const isGone = (id: string, sold: number) => (credited.get(id) ?? Number.NEGATIVE_INFINITY) >= toHalalas(sold) - 1
  const gone = new Set(data.invoices.filter(invoice => isGone(invoice.id, invoice.total)).map(({ id }) => id))
  return {
    ...data,
    invoices: data.invoices.map(invoice => (gone.has(invoice.id) ? { ...invoice, status: 'canceled' } : invoice)),
    invoiceNotes: data.invoiceNotes.map(note =>
      credits.has(note) && gone.has(note.invoice_id) ? { ...note, status: 'canceled' } : note,
    ),
  }
}

/** The documents that the reports count. */
export const isCounted = (invoice: SalesInvoice): boolean => invoice.status === 'active'
export const isBilled = (bill: PurchaseBill): boolean => !isCancelled(bill)
export const isSentBack = ({ status }: PurchaseReturn): boolean => status !== 'draft' && status !== 'cancelled'
export const worthSentBack = (sent: PurchaseReturn): number => num(sent.total) + num(sent.vat_total)

export const salesSheet = ({ invoices }: MainRows): BackupSheetSpec =>
  sheetOf({
    name: '2 المبيعات والفواتير - Sales',
    tab,
    rows: byDate(invoices),
    counts: isCounted,
    columns: [
      ['number', 'رقم الفاتورة', 'Invoice No', 'text', 16],
      ['date', 'التاريخ', 'Date', 'date', 13],
      ['due_date', 'تاريخ الاستحقاق', 'Due Date', 'date', 15],
      ['customer_code', 'كود العميل', 'Customer Code', 'text', 15],
      ['customer_name', 'العميل', 'Customer', 'text', 30],
      ['customer_vat', 'الرقم الضريبي للعميل', 'Customer VAT No', 'text', 20, 'customer_tax_number'],
      ['subtotal', 'الإجمالي قبل الضريبة بالـ SAR', 'Subtotal SAR', 'money', 20, subtotal],
      ['discount', 'الخصم بالـ SAR', 'Discount SAR', 'money', 15, row => functionalAmountOf(row, 'discount_total')],
      ['vat', 'ضريبة القيمة المضافة بالـ SAR', 'VAT SAR', 'money', 20, vatTotal],
      ['total', 'الإجمالي شامل الضريبة بالـ SAR', 'Total SAR', 'money', 22, total],
      ['payment_method', 'طريقة الدفع', 'Payment Method', 'text', 15],
      ['payment_ref', 'مرجع الدفع', 'Payment Ref', 'text', 16],
      ['status', 'الحالة', 'Status', 'text', 12],
    ],
  })

export const notesSheet = ({ invoiceNotes }: MainRows): BackupSheetSpec =>
  sheetOf({
    name: '2c إشعارات الفواتير - Notes',
    tab,
    rows: byDate(invoiceNotes),
    counts: note => !isCancelled(note),
    columns: [
      ['number', 'رقم الإشعار', 'Note No', 'text', 16],
      ['type', 'النوع', 'Type', 'text', 12],
      ['original_invoice', 'الفاتورة الأصلية', 'Original Invoice', 'text', 18, 'original_invoice_number'],
      ['date', 'التاريخ', 'Date', 'date', 13],
      ['customer_name', 'العميل', 'Customer', 'text', 28],
      ['reason', 'السبب', 'Reason', 'text', 34],
      ['subtotal', 'الإجمالي قبل الضريبة بالـ SAR', 'Subtotal SAR', 'money', 20, subtotal],
      ['vat', 'ضريبة القيمة المضافة بالـ SAR', 'VAT SAR', 'money', 20, vatTotal],
      ['total', 'الإجمالي بالـ SAR', 'Total SAR', 'money', 18, total],
    ],
  })

export const purchasesSheet = ({ purchases }: MainRows): BackupSheetSpec =>
  sheetOf({
    name: '5 المشتريات - Purchases',
    tab,
    rows: byDate(purchases),
    counts: isBilled,
    columns: [
      ['number', 'رقم فاتورة المشتريات', 'Purchase No', 'text', 20],
      ['date', 'التاريخ', 'Date', 'date', 13],
      ['supplier_name', 'المورد', 'Supplier', 'text', 30],
      ['supplier_vat', 'الرقم الضريبي للمورد', 'Supplier VAT No', 'text', 20, 'supplier_tax_number'],
      ['subtotal', 'الإجمالي قبل الضريبة بالـ SAR', 'Subtotal SAR', 'money', 20, subtotal],
      ['vat', 'ضريبة القيمة المضافة بالـ SAR', 'VAT SAR', 'money', 20, vatTotal],
      ['freight', 'الشحن بالـ SAR', 'Freight SAR', 'money', 15, 'freight_cost'],
      ['total', 'الإجمالي بالـ SAR', 'Total SAR', 'money', 18, total],
      ['payment_method', 'طريقة الدفع', 'Payment Method', 'text', 15],
      ['payment_ref', 'مرجع الدفع', 'Payment Ref', 'text', 16],
      ['status', 'الحالة', 'Status', 'text', 12],
    ],
  })

export const purchaseOrdersSheet = ({ purchaseOrders }: MainRows): BackupSheetSpec =>
  sheetOf({
    name: '5c أوامر الشراء - POs',
    tab,
    rows: byDate(purchaseOrders),
    columns: [
      ['number', 'رقم أمر الشراء', 'PO No', 'text', 16],
      ['date', 'التاريخ', 'Date', 'date', 13],
      ['supplier_name', 'المورد', 'Supplier', 'text', 28],
      ['status', 'الحالة', 'Status', 'text', 18],
      ['expected', 'تاريخ التوريد المتوقع', 'Expected Date', 'date', 19, 'expected_date'],
      ['received', 'تاريخ الاستلام', 'Received Date', 'date', 16, 'received_date'],
      ['carrier', 'شركة الشحن', 'Carrier', 'text', 18, 'carrier_name'],
      ['tracking', 'رقم التتبع', 'Tracking No', 'text', 18, 'tracking_number'],
      ['freight', 'الشحن بالـ SAR', 'Freight SAR', 'money', 15, 'freight_cost'],
      ['total', 'الإجمالي بالـ SAR', 'Total SAR', 'money', 18, total],
    ],
  })

export const dealsSheet = ({ crmDeals }: MainRows): BackupSheetSpec =>
  sheetOf({
    name: '10 صفقات CRM - Deals',
    tab,
    rows: crmDeals,
    columns: [
      ['customer', 'العميل', 'Customer', 'text', 30, 'customer_name'],
      ['stage', 'المرحلة', 'Stage', 'text', 16],
      ['value', 'قيمة الصفقة بالـ SAR', 'Deal Value SAR', 'money', 20, 'deal_value'],
      ['follow_up', 'تاريخ المتابعة', 'Follow-up Date', 'date', 16, 'follow_up_date'],
    ],
  })

// Lines --------------------------------------------------------------------------------------------------------------

/** Documents name the price and the description of their lines in several ways. */
interface StoredLine extends PricedLine {
  item_code?: string
  description?: string
  item_name?: string
  name?: string
  cost_price?: PricedLine['unit_price']
  price?: PricedLine['unit_price']
  est_price?: PricedLine['unit_price']
}

type Currency = 'currency_code' | 'functional_currency_code' | 'exchange_rate' | 'exchange_rate_date'

interface LinedDocument extends Pick<PurchaseBill, 'date' | 'created_at' | Currency> {
  number: string | null
  customer_name?: string | null
  supplier_name?: string | null
  items: StoredLine[]
  total?: number | null
  discount_type?: string | null
  discount_value?: number | null
}

/** The lines of a document as they count in its totals, in riyals. */
function linesOf<Document extends LinedDocument>(document: Document) {
  const { currency_code, functional_currency_code, exchange_rate, exchange_rate_date } = document
  const inRiyals = (total: unknown) =>
    functionalAmountOf({ total, currency_code, functional_currency_code, exchange_rate, exchange_rate_date })

  // What takes a bill back holds as much below zero.
  const side = num(document.total) < 0 ? -1 : 1
  const priced = (Array.isArray(document.items) ? document.items : []).map(line => ({
    ...line,
    qty: side < 0 ? -num(line.qty) : line.qty,
    unit_price: line.unit_price ?? line.cost_price ?? line.price ?? line.est_price,
  }))
  return invoiceLines(side < 0 ? { items: priced } : { ...document, items: priced }).map(line => ({
    document,
    item_code: line.item_code,
    description: line.description ?? line.item_name ?? line.name,
    qty: side < 0 ? -num(line.qty) : line.qty,
    unit_price: inRiyals(line.unit_price),
    line_net: inRiyals(side * fromHalalas(toHalalas(lineNet(line)))),
    vat_rate: line.tax_rate,
    line_vat: inRiyals(side * line.taxAmount),
  }))
}

interface DocumentWords {
  document: [ar: string, en: string]
  party: [ar: string, en: string]
}
const CUSTOMER: DocumentWords['party'] = ['العميل', 'Customer']
const SUPPLIER: DocumentWords['party'] = ['المورد', 'Supplier']

const linesSheet = <Document extends LinedDocument>(
  name: string,
  documents: Document[],
  { document: [word, wordEn], party: [party, partyEn] }: DocumentWords,
  counts: (document: Document) => boolean = () => true,
): BackupSheetSpec =>
  sheetOf<ReturnType<typeof linesOf<Document>>[number]>({
    name,
    tab,
    rows: byDate(documents).flatMap(linesOf),
    counts: ({ document }) => counts(document),
    columns: [
      ['doc_number', `رقم ${word}`, `${wordEn} No`, 'text', 16, ({ document }) => document.number],
      ['date', 'التاريخ', 'Date', 'date', 13, ({ document }) => document.date],
      ['party', party, partyEn, 'text', 28, ({ document }) => document.customer_name ?? document.supplier_name],
      ['item_code', 'كود الصنف', 'Item Code', 'text', 16],
      ['description', 'البيان', 'Description', 'text', 40],
      ['qty', 'الكمية', 'Quantity', 'qty', 11],
      ['unit_price', 'سعر الوحدة بالـ SAR', 'Unit Price SAR', 'money', 18],
      ['line_net', 'صافي السطر بالـ SAR', 'Line Net SAR', 'money', 18],
      ['vat_rate', 'نسبة الضريبة %', 'VAT Rate %', 'pct', 14],
      ['line_vat', 'الضريبة بالـ SAR', 'Line VAT SAR', 'money', 16],
    ],
  })

export const salesLinesSheet = ({ invoices }: MainRows): BackupSheetSpec =>
  linesSheet(
    '2b بنود الفواتير - Sales Lines',
    invoices,
    { document: ['الفاتورة', 'Invoice'], party: CUSTOMER },
    isCounted,
  )

export const noteLinesSheet = ({ invoiceNotes }: MainRows): BackupSheetSpec =>
  linesSheet(
    '2d بنود الإشعارات - Lines',
    invoiceNotes,
    { document: ['الإشعار', 'Note'], party: CUSTOMER },
    note => !isCancelled(note),
  )

export const purchaseLinesSheet = ({ purchases }: MainRows): BackupSheetSpec =>
  linesSheet('5b بنود المشتريات - Lines', purchases, { document: ['المشتريات', 'Purchase'], party: SUPPLIER }, isBilled)

export const orderLinesSheet = ({ purchaseOrders }: MainRows): BackupSheetSpec =>
  linesSheet('5d بنود الأوامر - PO Lines', purchaseOrders, { document: ['أمر الشراء', 'PO'], party: SUPPLIER })

// Parties ------------------------------------------------------------------------------------------------------------

const partyColumns = (code: string, codeEn: string): ColumnOf<Customer | Supplier>[] => [
  ['code', code, codeEn, 'text', 15],
  ['name', 'الاسم', 'Name', 'text', 32],
  ['phone', 'الجوال', 'Phone', 'text', 16],
  ['email', 'البريد الإلكتروني', 'Email', 'text', 26],
  ['vat', 'الرقم الضريبي', 'VAT No', 'text', 20, 'tax_number'],
  ['cr', 'السجل التجاري', 'CR No', 'text', 16, 'cr_number'],
  ['address', 'العنوان الوطني', 'National Address', 'text', 36, 'national_address'],
]

/** How many documents there are of each party, and what they come to. */
function partyTotals<Document extends object>(
  documents: Document[],
  partyOf: (document: Document) => string | null,
  amount: (document: Document) => number = total,
) {
  const sums = new Map<string | null, { docs: number; halalas: number }>()
  for (const document of documents) {
    const id = partyOf(document)
    const { docs, halalas } = sums.get(id) ?? { docs: 0, halalas: 0 }
    sums.set(id, { docs: docs + 1, halalas: halalas + toHalalas(amount(document)) })
  }
  return ({ id }: { id: string }) => {
    const { docs, halalas } = sums.get(id) ?? { docs: 0, halalas: 0 }
    return { docs, sum: fromHalalas(halalas) }
  }
}

/** What a credit note gives back; a debit note takes more. */
const backToCustomer = (note: InvoiceNote) => (note.type === 'credit' ? total(note) : -total(note))

export function customersSheet({ customers, invoices, invoiceNotes }: MainRows): BackupSheetSpec {
  const customerOf = ({ customer_id }: SalesInvoice | InvoiceNote) => customer_id
  const sold = partyTotals(invoices.filter(isCounted), customerOf)
  const returned = partyTotals(
    invoiceNotes.filter(note => !isCancelled(note)),
    customerOf,
    backToCustomer,
  )
  return sheetOf({
    name: '7 العملاء - Customers',
    tab,
    rows: byCodeAndName(customers).map(customer => {
      const { docs, sum: sales } = sold(customer)
      const { sum: returns } = returned(customer)
      return { ...customer, docs, sales, returns, net: sales - returns }
    }),
    columns: [
      ...partyColumns('كود العميل', 'Customer Code'),
      ['docs', 'عدد الفواتير', 'Invoices', 'int', 12],
      ['sales', 'إجمالي المبيعات بالـ SAR', 'Total Sales SAR', 'money', 22],
      ['returns', 'المرتجعات (إشعارات دائنة) بالـ SAR', 'Returns / Credit Notes SAR', 'money', 26],
      ['net', 'صافي المبيعات بالـ SAR', 'Net Sales SAR', 'money', 20],
    ],
  })
}

export function suppliersSheet({ suppliers, purchases }: MainRows, returns: PurchaseReturn[]): BackupSheetSpec {
  const supplierOf = ({ supplier_id }: PurchaseBill | PurchaseReturn) => supplier_id
  const bought = partyTotals(purchases.filter(isBilled), supplierOf)
  const sentBack = partyTotals(returns.filter(isSentBack), supplierOf, worthSentBack)
  return sheetOf({
    name: '8 الموردون - Suppliers',
    tab,
    rows: byCodeAndName(suppliers).map(supplier => {
      const { docs, sum } = bought(supplier)
      return { ...supplier, docs, buys: roundCents(sum - sentBack(supplier).sum) }
    }),
    columns: [
      ...partyColumns('كود المورد', 'Supplier Code'),
      ['docs', 'عدد فواتير الشراء', 'Purchase Bills', 'int', 14],
      ['buys', 'إجمالي المشتريات بالـ SAR', 'Total Purchases SAR', 'money', 22],
    ],
  })
}
