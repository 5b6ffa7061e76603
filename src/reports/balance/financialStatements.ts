import type { ReportColumn } from '../../foundation/reports/columns'
import type { ReportSection, ReportSpec } from '../../foundation/reports/reportSpec'
import { roundCents } from '../../foundation/reports/series'
import type { TextKey } from '../../foundation/text/dictionary'
import type { Translate } from '../../foundation/text/language'
import { kpiMoney, type ReportHead } from '../reportHead'
import { balanceText } from './texts'
import type { DerivedTrialBalance } from './trialBalance'

export interface StatementLine {
  /** Also the key of its name. */
  key: TextKey
  /** What is deducted is below 0. */
  amount: number
  strong?: boolean
}

/** The income statement and the balance sheet, line by line. What isn't owed belongs to the owners. */
export function financialStatements(tb: DerivedTrialBalance) {
  const grossProfit = roundCents(tb.netSalesRevenue - tb.purchasesSubtotal)
  const totalAssets = roundCents(tb.cashBalance + tb.bankBalance + tb.accountsReceivable + tb.inventoryValue)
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
    { key: 'total_assets', amount: totalAssets, strong: true },
  ]
  const liabilities: StatementLine[] = [
    { key: 'acc_vat', amount: totalLiabilities },
    { key: 'acc_equity', amount: roundCents(totalAssets - totalLiabilities) },
    { key: 'total_liab_equity', amount: totalAssets, strong: true },
  ]
  return { income, assets, liabilities, grossProfit, totalAssets }
}

interface StatementsDocument extends ReportHead {
  tb: DerivedTrialBalance
  label: Translate
}

/** Both statements as they are printed. */
export function financialStatementsReport({ lang, settings, from, to, tb, label }: StatementsDocument): ReportSpec {
  const text = (key: Parameters<typeof balanceText>[1]) => balanceText(lang, key)
  const { income, assets, liabilities, grossProfit, totalAssets } = financialStatements(tb)
  const columns: ReportColumn<StatementLine>[] = [
    { key: 'k', label: text('item'), value: ({ key }) => label(key) },
    { key: 'amount', label: text('amount'), type: 'money' },
  ]
  const section = (title: string, rows: StatementLine[]): ReportSection => ({ title, totals: false, columns, rows })
  return {
    ...{ title: text('statements'), subtitle: text('statements_sub'), lang, settings, orientation: 'portrait' },
    period: { from, to },
    kpis: [
      { label: text('revenue'), value: kpiMoney(tb.netSalesRevenue) },
      { label: text('gross_profit'), value: kpiMoney(grossProfit) },
      { label: text('net_profit'), value: kpiMoney(tb.netProfit), tone: tb.netProfit >= 0 ? 'good' : 'bad' },
      { label: text('total_assets'), value: kpiMoney(totalAssets) },
    ],
    sections: [
      section(text('income'), income),
      section(text('assets'), assets),
      section(text('liabilities'), liabilities),
    ],
    notes: [text('what_counts')],
  }
}
