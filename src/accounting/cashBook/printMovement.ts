import type { CompanySettings } from '../../foundation/backend/schema'
import { type PrintedDocument, printDocument } from '../../foundation/paper/printDocument'
import { type TextKey, translate } from '../../foundation/text/dictionary'
import { SAR } from '../../foundation/text/numbers'
import { paperNumber } from '../paperNumber'
import type { CashBookRow } from './cashBook'
import { methodLabel, shownRef } from './cashBookColumns'
import { cashBookText } from './texts'

// The form is Arabic in both languages, and so is what it says.
const t = (key: TextKey) => translate('ar', key)
const text = (key: Parameters<typeof cashBookText>[1]) => cashBookText('ar', key)

/** What money moved for, by the table of its document. */
const DOCUMENTS = {
  invoices: 'for_invoice',
  invoice_notes: 'for_note',
  installments: 'for_installment',
  purchases: 'for_purchase',
  supplier_payments: 'for_supplier',
  expenses: 'for_expense',
  petty_cash_custodies: 'for_custody',
  hr_requests: 'for_advance',
  requests: 'for_advance',
  journal_entries: 'for_entry',
  fixed_assets: 'for_asset',
  pos_deposits: 'for_deposit',
  ecom_order_payments: 'for_store',
  ecom_refunds: 'for_store',
  ecom_settlements: 'for_store',
} as const
const isDocument = (kind: string | null): kind is keyof typeof DOCUMENTS => kind !== null && kind in DOCUMENTS

/** Only money that a voucher or nothing else speaks for is printed as one. */
function headOf({ amount, document_kind: kind, party_kind }: CashBookRow): { docKind?: string; title: string } {
  const voucher = t(amount < 0 ? 'payment_voucher' : 'receipt_voucher')
  if (kind === 'cash_vouchers') return { title: voucher }
  const moved = text(amount < 0 ? 'paid_out' : 'received')
  if (party_kind === 'partner') return { docKind: moved, title: text('for_partner') }
  if (isDocument(kind)) return { docKind: moved, title: text(DOCUMENTS[kind]) }
  if (party_kind === 'customer') return { docKind: moved, title: text('for_customer') }
  // Of a cheque that was cleared.
  if (party_kind === 'supplier') return { docKind: moved, title: text('for_supplier') }
  return { docKind: voucher, title: text('manual') }
}

type Settings = Partial<CompanySettings> | null

/** A row of the cash book on paper, as what it is. */
export function movementPaper(row: CashBookRow, settings: Settings): PrintedDocument {
  const { id, date, description, amount, method, terminal, reconciled, party_name, document_kind } = row
  const atBank = method === 'bank'
  const ref = shownRef(row)
  const details: [string, string | null][] = [
    [text('party'), party_name],
    [atBank ? t('bank_account_label') : text('vault'), terminal],
    [text('reconciliation'), atBank ? text(reconciled ? 'reconciled' : 'unreconciled') : null],
  ]
  return {
    settings,
    ...headOf(row),
    docNumber: (document_kind === 'cash_vouchers' && ref) || paperNumber(id),
    date,
    partyLabel: t('method'),
    partyName: methodLabel(method, t, 'ar'),
    columns: [
      { key: 'description', label: t('statement') },
      { key: 'ref', label: t('ref') },
    ],
    rows: [{ description, ref: ref || '-' }],
    extraRows: details.filter(([, value]) => value),
    total: `${t('amount')}: ${SAR(Math.abs(amount))}`,
  }
}

export const printMovement = (row: CashBookRow, settings: Settings): void => printDocument(movementPaper(row, settings))
