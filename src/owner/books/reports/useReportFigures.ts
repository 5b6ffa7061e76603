/*
 * Gathers the figures of one report from several server procedures and tables into a single
 * object. The kind looks up its sources in SOURCES; those get arguments, the others null. The
 * result stays null while a needed source is missing, so a report never draws half its numbers.
 * What the report doesn't need is filled with empty values, which keeps the shape the same for all
 * kinds.
 */
import { quarterRange } from '../monthlyFigures'
import { inPartnerOrder } from '../partners/partnerStatements'
import { useBookFigures, useBookTable, useVatEffective } from '../useBooks'
import type { ReportChoices, ReportFigures } from './platformReports'
import type { PlatformReportKind } from './reportKinds'

/**
 * The three left out are whole tables, read through useBookTable and not through a procedure; each
 * remaining name is also a key of `asked`.
 */
type Source = Exclude<keyof ReportFigures, 'partners' | 'entries' | 'periods'>

/** What each report reads from the server, besides its pages. */
const SOURCES: Record<PlatformReportKind, Source[]> = {
  pnl: ['months'],
  rev_plan: ['revenue'],
  rev_customer: ['revenue'],
  exp_cat: ['expenses'],
  vat: ['quarterMonths', 'waiting'],
  deferred: ['deferred'],
  sales_reg: [],
  credit_reg: [],
  exp_reg: [],
  vat_detail: ['quarterMonths', 'purchases'],
  cust_stmt: ['account'],
  sales_sum: ['sales'],
  income: ['months', 'revenue', 'expenses'],
  trial: ['journal'],
  partners_pack: ['months', 'quarterMonths', 'totals'],
}

/**
 * Fills the field for reports that don't read sales; one that does gets null figures until its
 * answer is there, not these zeros.
 */
const NO_SALES: ReportFigures['sales'] = { months: [], plans: [], customers: [], paid: 0, unpaid: 0 }
const NO_ACCOUNT: ReportFigures['account'] = { opening: 0, movements: [] }
/**
 * Sent as p_limit, so that the quarter's taxed expenses are asked for in one answer instead of
 * page by page.
 */
const MOST_PURCHASES = 100_000

/** The figures of a report; null until all of them have come. */
export function useReportFigures(kind: PlatformReportKind, choices: ReportChoices) {
  const { from, to, year, quarter, customer } = choices
  const p_vat_effective = useVatEffective()
  const period = { p_from: from, p_to: to }
  const ofQuarter = quarterRange(year, quarter)
  const days = { p_from: ofQuarter.from, p_to: ofQuarter.to }

  // React needs the same hooks in the same order on every render, so a source is switched off by
  // null arguments and not by skipping its call. For 'pnl' only months gets arguments; the other
  // ten get null.
  const wanted = <Args>(source: Source, args: Args) => (SOURCES[kind].includes(source) ? args : null)
  const asked = {
    months: useBookFigures('platform_month_sums', wanted('months', { ...period, p_vat_effective })),
    quarterMonths: useBookFigures('platform_month_sums', wanted('quarterMonths', { ...days, p_vat_effective })),
    revenue: useBookFigures(
      'platform_revenue_split',
      wanted('revenue', {
        p_key: kind === 'rev_customer' ? 'customer' : 'plan',
        ...period,
        p_vat_effective,
        // The income statement takes credit notes off in a line of their own.
        p_credited: kind !== 'income',
      }),
    ),
    expenses: useBookFigures('platform_expense_split', wanted('expenses', period)),
    waiting: useBookFigures('platform_invoice_queue', wanted('waiting', {})),
    deferred: useBookFigures('platform_deferred_invoices', wanted('deferred', {})),
    purchases: useBookFigures(
      'platform_expenses_page',
      wanted('purchases', { ...days, p_taxed: true, p_oldest: true, p_limit: MOST_PURCHASES, p_sums: false }),
    ),
    account: useBookFigures('platform_customer_account', wanted('account', { p_email: customer, ...period })),
    sales: useBookFigures('platform_sales_sums', wanted('sales', period)),
    journal: useBookFigures('platform_journal_sums', wanted('journal', { ...period, p_vat_effective })),
    totals: useBookFigures('platform_invoice_totals', wanted('totals', {})),
  }
  const partners = useBookTable('platform_partners')
  const entries = useBookTable('platform_partner_ledger')
  const periods = useBookTable('platform_profit_periods')

  // Only the needed sources count from here on: an error in any other neither holds the report
  // back nor offers a retry.
  const answers = SOURCES[kind].map(source => asked[source])
  const tables = kind === 'partners_pack' ? [partners, entries, periods] : []
  // For sales_reg, credit_reg and exp_reg both lists are empty, so nothing is missing and the
  // figures are there at once.
  const missing = answers.some(({ figures }) => figures === null) || tables.some(({ loading }) => loading)
  const figures: ReportFigures | null = missing
    ? null
    : {
        months: asked.months.figures ?? [],
        quarterMonths: asked.quarterMonths.figures ?? [],
        revenue: asked.revenue.figures ?? [],
        expenses: asked.expenses.figures ?? [],
        waiting: asked.waiting.figures ?? { count: 0 },
        deferred: asked.deferred.figures ?? [],
        purchases: asked.purchases.figures ?? { rows: [] },
        account: asked.account.figures ?? NO_ACCOUNT,
        sales: asked.sales.figures ?? NO_SALES,
        journal: asked.journal.figures ?? [],
        totals: asked.totals.figures ?? { unpaid: 0 },
        partners: inPartnerOrder(partners.rows),
        entries: entries.rows,
        periods: periods.rows,
      }
  // A retry reloads just what failed and leaves the good answers alone. It is offered only while
  // figures are missing: if a reload fails but the former figures remain, the report stays as it
  // is.
  const failed = [...answers, ...tables].filter(({ error }) => error)
  const retry = () => failed.forEach(({ reload }) => void reload())
  return { figures, onRetry: missing && failed.length > 0 ? retry : undefined }
}
