import { accountSection } from '../../foundation/paper/accountStatement'
import type { ReportPeriod, ReportSpec } from '../../foundation/paper/reportSpec'
import type { Lang } from '../../foundation/text/language'
import type { SupplierStatement } from '../jsonColumns'
import { payablesText, statementText } from './texts'

const amount = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })

/** The rows of a statement, between the balance before and the balance behind them. */
export function statementSection(statement: SupplierStatement, lang: Lang) {
  const text = (key: Parameters<typeof statementText>[1]) => statementText(lang, key)
  return accountSection(statement, {
    label: text,
    kind: text,
    details: ({ kind, desc }) => {
      if (kind === 'return' || kind === 'opened') return ''
      if (kind === 'bill') return text(desc === 'credit' ? 'on_credit' : 'in_cash')
      return payablesText(lang, desc === 'cash' ? 'cash' : 'bank')
    },
  })
}

interface StatementDocument extends Pick<ReportSpec, 'settings'> {
  supplier: string
  statement: SupplierStatement
  period: ReportPeriod
  lang: Lang
}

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
    title: text('title'),
    subtitle: supplier,
    lang,
    settings,
    period,
    parties: [{ title: text('supplier'), rows: [[text('name'), supplier]] }],
    kpis: [
      { label: text('opening'), value: opening },
      { label: text('bills'), value: bills },
      { label: text('payments'), value: payments, tone: 'good' },
      ...(hasReturns ? [{ label: text('returns'), value: returns }] : []),
      { label: text('current_owed'), value: closing, tone: statement.closing > 0.009 ? 'bad' : 'good' },
    ],
    sections: [statementSection(statement, lang)],
    notes: [text('note')],
  }
}
