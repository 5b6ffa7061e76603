import type { CompanySettings } from '../../foundation/backend/schema'
import { printDocument } from '../../foundation/reports/printDocument'
import type { Lang, Translate } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import type { CashBookRow } from './cashBook'
import { methodLabel } from './cashBookColumns'
import { cashBookText } from './texts'

interface Printing {
  settings: Partial<CompanySettings> | null
  t: Translate
  lang: Lang
}

/** Prints a row of the cash book as a receipt or a payment. */
export function printMovement(row: CashBookRow, { settings, t, lang }: Printing): void {
  const { id, date, description, ref, amount, method, terminal, reconciled } = row
  const atBank = method === 'bank'
  const details: [string, string | null][] = [
    [atBank ? t('bank_account_label') : cashBookText(lang, 'vault'), terminal],
    [
      cashBookText(lang, 'reconciliation'),
      atBank ? cashBookText(lang, reconciled ? 'reconciled' : 'unreconciled') : null,
    ],
  ]
  printDocument({
    settings,
    title: t('add_manual_tx'),
    docKind: t(amount < 0 ? 'payment_voucher' : 'receipt_voucher'),
    docNumber: id.slice(0, 8),
    date,
    partyLabel: t('method'),
    partyName: methodLabel(method, t),
    columns: [
      { key: 'description', label: t('statement') },
      { key: 'ref', label: t('ref') },
    ],
    rows: [{ description, ref: ref || '-' }],
    extraRows: details.filter(([, value]) => value),
    total: `${t('amount')}: ${SAR(Math.abs(amount))}`,
  })
}
