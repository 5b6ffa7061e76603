import type { Customer } from '../../foundation/backend/schema'
import { accountSection } from '../../foundation/paper/accountStatement'
import type { ReportPeriod, ReportSpec } from '../../foundation/paper/reportSpec'
import type { Lang } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import type { CustomerStatementFigures, StatementLine } from './jsonColumns'
import { statementRowText } from './statementLines'
import { statementText } from './texts'

type Balanced = Pick<CustomerStatementFigures, 'opening' | 'closing'>

/** Whose the balance is. */
export const balanceSide = (closing: number): 'due' | 'owed' | 'zero' =>
  closing > 0.009 ? 'due' : closing < -0.009 ? 'owed' : 'zero'

/** The chosen lines of a statement, between its true balances. */
export function statementSection({ opening, closing }: Balanced, rows: StatementLine[], lang: Lang) {
  const text = (key: Parameters<typeof statementText>[1]) => statementText(lang, key)
  const labels = {
    date: text('date'),
    ref: text('ref'),
    kind: text('kind'),
    details: text('detail'),
    empty: text('empty'),
    debit: text('debit'),
    credit: text('credit'),
    balance: text('bal'),
    opening: text('open'),
    closing: `${text('close')} — ${text(balanceSide(closing))}`,
  }
  return accountSection(
    { opening, closing, rows },
    { label: part => labels[part], kind: text, details: line => statementRowText(line, lang) },
  )
}

interface StatementDocument extends Pick<ReportSpec, 'settings'> {
  customer: Customer
  statement: CustomerStatementFigures
  /** Those that are printed. */
  lines: StatementLine[]
  period: ReportPeriod
  /** Tells that these aren't all. */
  filterNote?: string
  lang: Lang
}

/** A customer's account as it is printed and sent. */
export function statementReportSpec(document: StatementDocument): ReportSpec {
  const { customer, statement, lines, period, settings, filterNote, lang } = document
  const text = (key: Parameters<typeof statementText>[1]) => statementText(lang, key)
  const { opening, closing, totals } = statement
  return {
    title: text('stmt'),
    subtitle: customer.name,
    lang,
    settings,
    period,
    orientation: 'portrait',
    parties: [
      {
        title: text('cust'),
        rows: [
          [text('name'), customer.name],
          [text('company'), customer.company_name],
          [text('tax'), customer.tax_number],
          [text('phone'), customer.phone],
          [text('code'), customer.code],
          [text('address'), customer.national_address || customer.address],
        ],
      },
    ],
    kpis: [
      { label: text('open'), value: SAR(opening) },
      { label: text('invoices'), value: SAR(totals.invoices) },
      { label: text('payments'), value: SAR(totals.payments), tone: 'good' },
      { label: text('returns'), value: SAR(totals.returns), tone: totals.returns ? 'warn' : undefined },
      { label: text('close'), value: SAR(closing), tone: closing > 0.009 ? 'bad' : 'good' },
    ],
    sections: [statementSection(statement, lines, lang)],
    notes: [text('sar'), ...(filterNote ? [filterNote] : [])],
  }
}
