/*
 * Turns a finished trial balance into a printable report: three key figures, one table of accounts
 * and a closing note on whether the sides agree. It computes no balances itself but takes accounts
 * and totals as given, swaps each account's name key for a shown name, and derives the difference
 * that decides both the tone and the note.
 */
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { ltr } from '../../foundation/text/ltr'
import { roundCents } from '../../foundation/text/numbers'
import { type BuiltReport, kpiMoney, type ReportHead } from '../reportHead'
import { balanceText } from './texts'
import type { TrialBalanceAccount } from './trialBalance'

/**
 * Keys other than `bal` are read straight from the account's fields, so they have to match
 * `TrialBalanceAccount`.
 */
const COLUMNS: ReportColumn<TrialBalanceAccount>[] = [
  { key: 'code', label: { ar: 'رمز الحساب', en: 'Code' }, strong: true, card: 'plain' },
  { key: 'name', label: { ar: 'اسم الحساب', en: 'Account' }, card: 'name' },
  { key: 'debit', label: { ar: 'مدين', en: 'Debit' }, type: 'money', total: 'sum' },
  { key: 'credit', label: { ar: 'دائن', en: 'Credit' }, type: 'money', total: 'sum' },
  {
    key: 'bal',
    label: { ar: 'الرصيد', en: 'Balance' },
    type: 'money',
    total: 'sum',
    card: 'figure',
    // Credits come out below 0 here. Rounding keeps binary fractions off the paper: 100.3 - 0.1 on
    // its own isn't exactly 100.2.
    value: ({ debit, credit }) => roundCents(debit - credit),
  },
]

interface TrialBalanceDocument extends ReportHead {
  accounts: readonly TrialBalanceAccount[]
  totalDebit: number
  totalCredit: number
  /**
   * Gets the account's `name`, which is a text key for a derived balance and an account code for
   * one from the journal, so it has to cope with both.
   */
  nameOf: (name: string) => string
  /** The last day of a journal's balances. */
  asOf?: string
}

/** What stands on each account, and whether both sides come to the same. */
export function trialBalanceReport(document: TrialBalanceDocument): BuiltReport {
  const { lang, settings, from, to, accounts, totalDebit, totalCredit, nameOf, asOf } = document
  const text = (key: Parameters<typeof balanceText>[1]) => balanceText(lang, key)
  const difference = roundCents(totalDebit - totalCredit)
  // The exact comparison with 0 works because the difference was rounded to cents first; less than
  // half a cent counts as balanced.
  const balanced = difference === 0
  return {
    title: text('trial_balance'),
    lang,
    settings,
    period: { from, to },
    orientation: 'portrait',
    subtitle: asOf ? fillTemplate(text('as_of'), { to: ltr(asOf) }) : text('sides'),
    kpis: [
      { label: text('total_debit'), value: kpiMoney(totalDebit) },
      { label: text('total_credit'), value: kpiMoney(totalCredit) },
      { label: text('difference'), value: kpiMoney(difference), tone: balanced ? 'good' : 'bad' },
    ],
    sections: [
      { index: true, columns: COLUMNS, rows: accounts.map(account => ({ ...account, name: nameOf(account.name) })) },
    ],
    notes: [text(balanced ? 'balanced' : 'unbalanced')],
  }
}
