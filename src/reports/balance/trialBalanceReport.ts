import type { ReportColumn } from '../../foundation/reports/columns'
import type { LetterheadSettings, ReportSpec } from '../../foundation/reports/reportSpec'
import { roundCents } from '../../foundation/reports/series'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import type { Lang } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { balanceText } from './texts'
import type { TrialBalanceAccount } from './trialBalance'

export type TrialBalanceRow = TrialBalanceAccount & { bal: number }

export const TRIAL_BALANCE_COLUMNS: ReportColumn<TrialBalanceRow>[] = [
  { key: 'code', label: { ar: 'رمز الحساب', en: 'Code' }, strong: true, card: 'plain' },
  { key: 'name', label: { ar: 'اسم الحساب', en: 'Account' }, card: 'name' },
  { key: 'debit', label: { ar: 'مدين', en: 'Debit' }, type: 'money', total: 'sum' },
  { key: 'credit', label: { ar: 'دائن', en: 'Credit' }, type: 'money', total: 'sum' },
  { key: 'bal', label: { ar: 'الرصيد', en: 'Balance' }, type: 'money', total: 'sum', card: 'figure' },
]

/** The accounts as they are shown. */
export const trialBalanceRows = (
  accounts: readonly TrialBalanceAccount[],
  nameOf: (name: string) => string,
): TrialBalanceRow[] =>
  accounts.map(({ code, name, debit, credit }) => ({
    ...{ code, name: nameOf(name), debit: roundCents(debit), credit: roundCents(credit) },
    bal: roundCents(debit - credit),
  }))

interface TrialBalanceDocument {
  lang: Lang
  settings: LetterheadSettings
  from: string
  to: string
  accounts: readonly TrialBalanceAccount[]
  totalDebit: number
  totalCredit: number
  nameOf: (name: string) => string
  /** The last day of a journal's balances. */
  asOf?: string
}

/** The trial balance as it is printed. */
export function trialBalanceReport(document: TrialBalanceDocument): ReportSpec {
  const { lang, settings, from, to, accounts, totalDebit, totalCredit, nameOf, asOf } = document
  const text = (key: Parameters<typeof balanceText>[1]) => balanceText(lang, key)
  const difference = roundCents(totalDebit - totalCredit)
  const balanced = difference === 0
  return {
    ...{ title: text('trial_balance'), lang, settings, period: { from, to }, orientation: 'portrait' },
    subtitle: asOf ? fillTemplate(text('as_of'), { to: ltr(asOf) }) : text('sides'),
    kpis: [
      { label: text('total_debit'), value: SAR(totalDebit) },
      { label: text('total_credit'), value: SAR(totalCredit) },
      { label: text('difference'), value: SAR(difference), tone: balanced ? 'good' : 'bad' },
    ],
    sections: [{ index: true, columns: TRIAL_BALANCE_COLUMNS, rows: trialBalanceRows(accounts, nameOf) }],
    notes: [text(balanced ? 'balanced' : 'unbalanced')],
  }
}
