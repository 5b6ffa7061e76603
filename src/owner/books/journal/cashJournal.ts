import type { PlatformExpense } from '../../../foundation/backend/schema'
import { readLocalJson, writeLocalJson } from '../../../foundation/remember'
import type { Lang } from '../../../foundation/text/language'
import { roundCents } from '../../../foundation/text/numbers'
import { codeOrder } from '../../../foundation/text/order'
import type { CashMovement, CashSum } from '../reports/jsonColumns'

export type ExportAccount =
  'bank' | 'revenue' | 'vat_out' | 'vat_in' | 'partner' | Exclude<PlatformExpense['category'], 'vat'>

/** The accounts of the journal, with the codes that they have until somebody gives them others. */
export const EXPORT_ACCOUNTS: Record<ExportAccount, { code: string; ar: string; en: string }> = {
  bank: { code: '1110', ar: 'البنك / المحصّل', en: 'Bank' },
  revenue: { code: '4100', ar: 'إيرادات الاشتراكات', en: 'Subscription revenue' },
  vat_out: { code: '2210', ar: 'ضريبة القيمة المضافة - مخرجات', en: 'Output VAT' },
  vat_in: { code: '1310', ar: 'ضريبة القيمة المضافة - مدخلات', en: 'Input VAT' },
  partner: { code: '3100', ar: 'جاري الشركاء', en: 'Partners current account' },
  cloud: { code: '5110', ar: 'الحوسبة السحابية', en: 'Cloud' },
  marketing: { code: '5120', ar: 'التسويق', en: 'Marketing' },
  tools: { code: '5130', ar: 'أدوات واشتراكات', en: 'Tools' },
  salaries: { code: '5140', ar: 'الرواتب', en: 'Salaries' },
  gateway: { code: '5150', ar: 'رسوم بوابات الدفع', en: 'Gateway fees' },
  government: { code: '5160', ar: 'رسوم حكومية', en: 'Government fees' },
  legal: { code: '5170', ar: 'قانونية ومحاسبية', en: 'Legal & accounting' },
  liabilities: { code: '5180', ar: 'التزامات', en: 'Liabilities' },
  opex: { code: '5100', ar: 'مصروفات تشغيلية', en: 'Operating expenses' },
  other: { code: '5190', ar: 'مصروفات أخرى', en: 'Other expenses' },
}
export const ACCOUNT_KEYS = Object.keys(EXPORT_ACCOUNTS) as ExportAccount[]

/** The codes that the operator typed; accounts that he left alone aren't among them. */
export type StoredAccounts = Partial<Record<ExportAccount, { code: string }>>

const STORED_CODES = 'acc_export_accounts'
export const loadExportAccounts = (): StoredAccounts => readLocalJson<StoredAccounts | null>(STORED_CODES, null) ?? {}
export const storeExportAccounts = (accounts: StoredAccounts): void => writeLocalJson(STORED_CODES, accounts)

export const accountCode = (accounts: StoredAccounts, key: ExportAccount): string =>
  accounts[key]?.code.trim() || EXPORT_ACCOUNTS[key].code

export interface CashJournalLine {
  account: string
  name: string
  debit: number
  credit: number
}

export interface CashJournalEntry extends Pick<CashMovement, 'date' | 'ref' | 'source' | 'description'> {
  lines: CashJournalLine[]
  no: string
}

/** The two sides of what moved: the bank against what it was for, with its VAT apart. Debits come first. */
export function journalLines({ source, account, net, vat, total }: CashSum, accounts: StoredAccounts, lang: Lang) {
  const bank: [ExportAccount, number] = ['bank', total]
  const others: [ExportAccount, number][] = [
    [account, -net],
    [source === 'expense' ? 'vat_in' : 'vat_out', -vat],
  ]
  return (total > 0 ? [bank, ...others] : [...others, bank])
    .filter(([, amount]) => roundCents(amount) !== 0)
    .map(
      ([key, amount]): CashJournalLine => ({
        account: accountCode(accounts, key),
        name: EXPORT_ACCOUNTS[key][lang],
        debit: roundCents(Math.max(0, amount)),
        credit: roundCents(Math.max(0, -amount)),
      }),
    )
}

/** The journal of a period, numbered anew each time. */
export const cashJournal = (movements: readonly CashMovement[], accounts: StoredAccounts, lang: Lang) =>
  movements.map(
    (movement, at): CashJournalEntry => ({
      date: movement.date,
      ref: movement.ref,
      source: movement.source,
      description: movement.description,
      lines: journalLines(movement, accounts, lang),
      no: `JV-${String(at + 1).padStart(5, '0')}`,
    }),
  )

/** One row for each line, as tables and files want them. */
export const journalRows = (entries: readonly CashJournalEntry[]) =>
  entries.flatMap(({ lines, ...entry }) => lines.map(line => ({ ...entry, ...line })))
export type JournalRow = ReturnType<typeof journalRows>[number]

/** What each account code comes to, in the order of the codes, and whether both sides agree. */
export function trialBalance(sums: readonly CashSum[], accounts: StoredAccounts, lang: Lang) {
  const byCode = new Map<string, CashJournalLine>()
  for (const { account, name, debit, credit } of sums.flatMap(sum => journalLines(sum, accounts, lang))) {
    const row = byCode.get(account) ?? { account, name, debit: 0, credit: 0 }
    byCode.set(account, { ...row, debit: roundCents(row.debit + debit), credit: roundCents(row.credit + credit) })
  }
  const rows = [...byCode.values()]
    .sort((a, b) => codeOrder(a.account, b.account))
    .map(row => ({
      ...row,
      debit_balance: roundCents(Math.max(0, row.debit - row.credit)),
      credit_balance: roundCents(Math.max(0, row.credit - row.debit)),
    }))
  const total = (side: 'debit' | 'credit') => roundCents(rows.reduce((sum, row) => sum + row[side], 0))
  const [debit, credit] = [total('debit'), total('credit')]
  return { rows, debit, credit, balanced: Math.abs(debit - credit) < 0.011 }
}
