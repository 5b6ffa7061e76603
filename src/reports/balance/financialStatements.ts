import type { ReportColumn } from '../../foundation/lists/table/columns'
import type { ReportSection, ReportSpec } from '../../foundation/paper/reportSpec'
import { roundCents } from '../../foundation/text/numbers'
import { kpiMoney, type ReportHead } from '../reportHead'
import type { AccountStatement } from './jsonColumns'
import { balanceText } from './texts'
import type { DerivedTrialBalance } from './trialBalance'

export interface StatementLine {
  /** By which its name is found: the key of a text, or the code of an account. */
  key: string
  /** What is deducted is below 0. */
  amount: number
  strong?: boolean
}

/** The income statement and the balance sheet, line by line. */
export interface FinancialStatements {
  income: StatementLine[]
  assets: StatementLine[]
  liabilities: StatementLine[]
  revenue: number
  grossProfit: number
  netProfit: number
  totalAssets: number
}

const PURCHASES = '5200'
const VAT = '2100'

const sumOf = (lines: readonly StatementLine[]) => roundCents(lines.reduce((sum, { amount }) => sum + amount, 0))

/** Both statements as the journal has them, account by account. */
export function journalStatements(accounts: readonly AccountStatement[]): FinancialStatements {
  const linesOf = (kinds: AccountStatement['kind'][], amountOf: (account: AccountStatement) => number) =>
    accounts
      .filter(({ kind }) => kinds.includes(kind))
      .map(account => ({ key: account.account, amount: roundCents(amountOf(account)) }))
      .filter(({ amount }) => amount !== 0)

  const revenue = sumOf(linesOf(['revenue'], ({ earned }) => earned))
  const costs = linesOf(['expense'], ({ earned }) => earned)
  const purchases = sumOf(costs.filter(({ key }) => key === PURCHASES))
  const grossProfit = roundCents(revenue + purchases)
  const others = costs.filter(({ key }) => key !== PURCHASES)
  const netProfit = roundCents(grossProfit + sumOf(others))

  const owed = linesOf(['liability'], ({ balance }) => -balance)
  // The authority gives back what was paid too much.
  const refund = owed.filter(({ key, amount }) => key === VAT && amount < 0)
  const assets = [
    ...linesOf(['asset', 'other'], ({ balance }) => balance),
    ...refund.map(({ amount }) => ({ key: 'vat_refund', amount: -amount })),
  ]
  const openProfit = linesOf(['revenue', 'expense'], ({ balance }) => -balance)
  const liabilities = [
    ...owed.filter(line => !refund.includes(line)),
    ...linesOf(['equity'], ({ balance }) => -balance),
    { key: 'open_profit', amount: sumOf(openProfit) },
  ]
  return {
    revenue,
    grossProfit,
    netProfit,
    totalAssets: sumOf(assets),
    income: [
      { key: 'gross_revenue', amount: revenue },
      { key: 'cogs_row', amount: purchases },
      { key: 'gross_profit', amount: grossProfit, strong: true },
      ...others,
      { key: 'net_profit_row', amount: netProfit, strong: true },
    ],
    assets: [...assets, { key: 'total_assets', amount: sumOf(assets), strong: true }],
    liabilities: [...liabilities, { key: 'total_liab_equity', amount: sumOf(liabilities), strong: true }],
  }
}

/** Both statements by the documents alone. What isn't owed belongs to the owners. */
export function financialStatements(tb: DerivedTrialBalance): FinancialStatements {
  const grossProfit = roundCents(tb.netSalesRevenue - tb.purchasesSubtotal)
  const totalAssets = roundCents(
    tb.cashBalance + tb.bankBalance + tb.accountsReceivable + tb.inventoryValue + tb.staffAdvances,
  )
  const totalLiabilities = Math.max(0, tb.netVat)
  const income: StatementLine[] = [
    { key: 'gross_revenue', amount: tb.netSalesRevenue },
    { key: 'cogs_row', amount: 0 - tb.purchasesSubtotal },
    { key: 'gross_profit', amount: grossProfit, strong: true },
    { key: 'operating_expenses_row', amount: 0 - tb.expensesTotal },
    { key: 'payroll_row', amount: 0 - tb.payrollTotal },
    { key: 'net_profit_row', amount: tb.netProfit, strong: true },
  ]
  const assets: StatementLine[] = [
    { key: 'acc_cash', amount: tb.cashBalance },
    { key: 'acc_bank', amount: tb.bankBalance },
    { key: 'acc_ar', amount: tb.accountsReceivable },
    { key: 'acc_inventory', amount: tb.inventoryValue },
    ...(tb.staffAdvances ? [{ key: 'acc_1060', amount: tb.staffAdvances }] : []),
    { key: 'total_assets', amount: totalAssets, strong: true },
  ]
  const liabilities: StatementLine[] = [
    { key: 'acc_vat', amount: totalLiabilities },
    { key: 'acc_equity', amount: roundCents(totalAssets - totalLiabilities) },
    { key: 'total_liab_equity', amount: totalAssets, strong: true },
  ]
  return {
    income,
    assets,
    liabilities,
    grossProfit,
    totalAssets,
    revenue: tb.netSalesRevenue,
    netProfit: tb.netProfit,
  }
}

interface StatementsDocument extends ReportHead {
  statements: FinancialStatements
  label: (key: string) => string
  /** What the figures are made of. */
  note: string
}

/** Both statements as they are printed. */
export function financialStatementsReport(document: StatementsDocument): ReportSpec {
  const { lang, settings, from, to, statements, label, note } = document
  const text = (key: Parameters<typeof balanceText>[1]) => balanceText(lang, key)
  const { income, assets, liabilities, revenue, grossProfit, netProfit, totalAssets } = statements
  const columns: ReportColumn<StatementLine>[] = [
    { key: 'k', label: text('item'), value: ({ key }) => label(key) },
    { key: 'amount', label: text('amount'), type: 'money' },
  ]
  const section = (title: string, rows: StatementLine[]): ReportSection => ({ title, totals: false, columns, rows })
  return {
    title: text('statements'),
    subtitle: text('statements_sub'),
    lang,
    settings,
    orientation: 'portrait',
    period: { from, to },
    kpis: [
      { label: text('revenue'), value: kpiMoney(revenue) },
      { label: text('gross_profit'), value: kpiMoney(grossProfit) },
      { label: text('net_profit'), value: kpiMoney(netProfit), tone: netProfit >= 0 ? 'good' : 'bad' },
      { label: text('total_assets'), value: kpiMoney(totalAssets) },
    ],
    sections: [
      section(text('income'), income),
      section(text('assets'), assets),
      section(text('liabilities'), liabilities),
    ],
    notes: [note],
  }
}
