import type { ReportColumn } from '../../foundation/reports/columns'
import type { ReportPeriod, ReportSpec } from '../../foundation/reports/reportSpec'
import type { Lang } from '../../foundation/text/language'
import type { SupplierStatement } from '../jsonColumns'
import { payablesText, statementText } from './texts'

type StatementLine = SupplierStatement['rows'][number]

const amount = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })

interface StatementDocument extends Pick<ReportSpec, 'settings'> {
  supplier: string
  statement: SupplierStatement
  period: ReportPeriod
  lang: Lang
}

const statementColumns = (lang: Lang): ReportColumn<StatementLine>[] => [
  { key: 'date', label: statementText(lang, 'date'), type: 'date', ltr: true, card: 'plain' },
  { key: 'ref', label: statementText(lang, 'ref'), strong: true, ltr: true },
  { key: 'kind', label: statementText(lang, 'type'), text: ({ kind }) => statementText(lang, kind), card: 'plain' },
  {
    ...{ key: 'details', label: statementText(lang, 'details'), card: 'none' },
    text: ({ kind, desc }) => {
      if (kind === 'return') return ''
      if (kind === 'bill') return statementText(lang, desc === 'credit' ? 'on_credit' : 'in_cash')
      return payablesText(lang, desc === 'cash' ? 'cash' : 'bank')
    },
  },
  {
    ...{ key: 'debit', label: statementText(lang, 'debit'), type: 'money', total: 'sum' },
    value: ({ debit }) => debit || null,
  },
  {
    ...{ key: 'credit', label: statementText(lang, 'credit'), type: 'money', total: 'sum' },
    value: ({ credit }) => credit || null,
  },
  { key: 'balance', label: statementText(lang, 'balance'), type: 'money', strong: true },
]

/** The rows of a statement, between the balance before and the balance behind them. */
export const statementSection = (statement: SupplierStatement, lang: Lang) => ({
  columns: statementColumns(lang),
  rows: statement.rows,
  index: true,
  empty: statementText(lang, 'empty'),
  opening: { label: statementText(lang, 'previous'), values: { balance: statement.opening } },
  closing: { label: statementText(lang, 'current'), values: { balance: statement.closing } },
})

/** A supplier's account as it is printed and sent. */
export function supplierStatementSpec({ supplier, statement, period, settings, lang }: StatementDocument): ReportSpec {
  const text = (key: Parameters<typeof statementText>[1]) => statementText(lang, key)
  const opening = amount.format(statement.opening)
  const bills = amount.format(statement.totals.bills)
  const payments = amount.format(statement.totals.payments)
  const returns = amount.format(statement.totals.returns)
  const hasReturns = statement.totals.returns > 0
  const closing = amount.format(statement.closing)
  return {
    ...{ title: text('title'), subtitle: supplier, lang, settings, period },
    parties: [
      { title: text('supplier'), rows: [[text('name'), supplier]] },
      {
        title: text('summary'),
        rows: [
          [text('previous'), opening],
          [text('bills'), bills],
          [text('payments'), payments],
          ...(hasReturns ? [[text('returns'), returns] satisfies [string, string]] : []),
          [text('current'), closing],
        ],
      },
    ],
    kpis: [
      { label: text('previous'), value: opening },
      { label: text('bills'), value: bills },
      { label: text('payments'), value: payments, tone: 'good' },
      ...(hasReturns ? [{ label: text('returns'), value: returns }] : []),
      { label: text('current_owed'), value: closing, tone: statement.closing > 0.009 ? 'bad' : 'good' },
    ],
    sections: [statementSection(statement, lang)],
    notes: [text('note')],
  }
}
