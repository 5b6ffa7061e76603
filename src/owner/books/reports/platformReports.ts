/*
 * Builds each report of the operator's books as a ReportSpec of key figures, columns, rows and
 * notes. buildPlatformReport sets the title, language, letterhead, period and a standard note,
 * then lays over them what the chosen entry of BUILDERS returns. The builders work on figures that
 * were fetched before and handed in; monthly sums, quarterly VAT, the trial balance and the
 * statements come from helpers that they call. Small column helpers give each column its label in
 * both languages, its type and whether it is added up.
 */
import type { PartnerLedgerEntry, PlatformPartner, PlatformProfitPeriod } from '../../../foundation/backend/schema'
import type { AnyColumn } from '../../../foundation/lists/table/columns'
import type { LetterheadSettings, ReportKpi, ReportSection, ReportSpec } from '../../../foundation/paper/reportSpec'
import { fillCounts } from '../../../foundation/text/fillCounts'
import type { Lang } from '../../../foundation/text/language'
import { ltr } from '../../../foundation/text/ltr'
import { formatAmount, formatInt, roundCents } from '../../../foundation/text/numbers'
import { planName } from '../../plans'
import { EXPENSE_PAY_METHODS, PLATFORM_EXPENSE_CATEGORIES, spentOn } from '../expenseCategories'
import { type StoredAccounts, trialBalance } from '../journal/cashJournal'
import type { ExpenseGroup, InvoiceTotals, MonthSums, RevenueGroup } from '../jsonColumns'
import { monthlyFigures, quarterVat } from '../monthlyFigures'
import { PERIOD_STATUSES, partnerStatements } from '../partners/partnerStatements'
import { customerStatement } from './customerStatement'
import type {
  CashSum,
  CustomerAccount,
  DeferredInvoice,
  ListedExpense,
  RegisteredDocument,
  SalesGroup,
  SalesSums,
} from './jsonColumns'
import { PLATFORM_REPORT_KINDS, type PlatformReportKind, WITHOUT_PERIOD } from './reportKinds'
import { platformReportText } from './texts'

/**
 * Follows the second parameter of platformReportText, so labels here can name just what that
 * function takes.
 */
type Key = Parameters<typeof platformReportText>[1]

/** What the server answers for the reports. Each report reads a few of them. */
export interface ReportFigures {
  months: MonthSums[]
  /** Those of the chosen quarter. */
  quarterMonths: MonthSums[]
  /**
   * Grouped by plan or by customer, as the report needs: rev_plan and income look the key up as a
   * plan, rev_customer shows it as it is.
   */
  revenue: RevenueGroup[]
  expenses: ExpenseGroup[]
  /** Payments that still lack an invoice. */
  waiting: { count: number }
  deferred: DeferredInvoice[]
  purchases: { rows: ListedExpense[] }
  account: CustomerAccount
  sales: SalesSums
  journal: CashSum[]
  totals: Pick<InvoiceTotals, 'unpaid'>
  partners: PlatformPartner[]
  entries: PartnerLedgerEntry[]
  periods: PlatformProfitPeriod[]
}

/**
 * The period and the quarter are chosen apart and needn't overlap. It matters in partners_pack,
 * whose subtitle names from and to while its VAT position goes by year and quarter.
 */
export interface ReportChoices {
  from: string
  to: string
  year: number
  quarter: number
  customer: string
}

export interface ReportInputs extends ReportFigures, ReportChoices {
  lang: Lang
  settings: LetterheadSettings
  /**
   * Handed in by the caller, so no builder here reads the clock; deferred shows it as its
   * subtitle.
   */
  today: string
  accounts: StoredAccounts
}

/**
 * What a builder may decide. Title, language and letterhead are left out, as buildPlatformReport
 * sets them alike for all kinds.
 */
type ReportParts = Omit<ReportSpec, 'title' | 'lang' | 'settings'>

const label = (key: Key) => ({ ar: platformReportText('ar', key), en: platformReportText('en', key) })
const text = (key: string, name: Key): AnyColumn => ({ key, label: label(name) })
const date = (key: string, name: Key): AnyColumn => ({ key, label: label(name), type: 'date' })
const figure = (key: string, name: Key): AnyColumn => ({ key, label: label(name), type: 'num', total: 'sum' })
/**
 * Asks for a sum below the column, so it suits only rows that may be added up; running balances
 * and columns with subtotals take amount instead.
 */
const money = (key: string, name: Key): AnyColumn => ({ key, label: label(name), type: 'money', total: 'sum' })
/** An amount that isn't added up. */
const amount = (key: string, name: Key): AnyColumn => ({ key, label: label(name), type: 'money' })
const strong = (column: AnyColumn): AnyColumn => ({ ...column, strong: true })

const kpi = (name: Key, value: number, tone?: ReportKpi['tone']): ReportKpi => ({
  label: label(name),
  value: formatAmount(value),
  tone,
})
/**
 * Breaking even, at 0, counts as good.
 */
const gain = (value: number) => (value >= 0 ? 'good' : 'bad')

/** The lines of a statement say something only in their order. */
const inOrder = (columns: AnyColumn[]): AnyColumn[] => columns.map(column => ({ ...column, noSort: true }))

/** What an invoice or credit note is called in registers. */
const documentStatus = ({ kind, status }: RegisteredDocument): Key => {
  // Void is asked first, so a voided credit note reads as void and not as a credit. An invoice
  // with a status other than void or paid reads as unpaid.
  if (status === 'void') return 'st_void'
  if (kind === 'credit_note') return 'st_credit'
  return status === 'paid' ? 'st_paid' : 'st_unpaid'
}

/**
 * Credit notes come with amounts below 0, so the sums of net, vat and total are already reduced by
 * them.
 */
export const documentColumns = (lang: Lang): AnyColumn<RegisteredDocument>[] => [
  { key: 'number', label: label('number'), strong: true, ltr: true },
  { key: 'issue_date', label: label('date'), type: 'date' },
  { key: 'customer_name', label: label('customer') },
  { key: 'customer_vat', label: label('vat_number'), ltr: true },
  { key: 'plan', label: label('plan'), text: ({ plan }) => planName(lang, plan) },
  { key: 'net', label: label('net'), type: 'money', total: 'sum' },
  { key: 'vat', label: label('vat'), type: 'money', total: 'sum' },
  { key: 'total', label: label('total'), type: 'money', total: 'sum' },
  { key: 'status', label: label('status'), text: row => platformReportText(lang, documentStatus(row)) },
]

export const expenseColumns = (lang: Lang): AnyColumn<ListedExpense>[] => [
  { key: 'date', label: label('date'), type: 'date' },
  { key: 'category', label: label('category'), text: row => spentOn(row, lang) },
  { key: 'vendor', label: label('vendor') },
  { key: 'description', label: label('description') },
  { key: 'ref', label: label('ref') },
  {
    key: 'pay_method',
    label: label('method'),
    // An expense without a method gives its empty value back instead of looking it up.
    text: ({ pay_method }) => pay_method && EXPENSE_PAY_METHODS[pay_method][lang],
  },
  { key: 'net', label: label('net'), type: 'money', total: 'sum' },
  { key: 'vat_amount', label: label('input_vat'), type: 'money', total: 'sum' },
  { key: 'amount', label: label('total'), type: 'money', total: 'sum' },
]

/**
 * The key only picks the heading of the first column; its cells come from the field named key in
 * both reports.
 */
const revenueReport = (key: 'plan' | 'customer', rows: object[], lang: Lang): ReportParts => ({
  sections: [
    {
      columns: [text('key', key), figure('count', 'payments'), money('net', 'net'), money('gross', 'with_vat')],
      rows,
      empty: platformReportText(lang, 'no_data'),
    },
  ],
})

const quarterOf = ({ quarterMonths, year, quarter }: ReportInputs) => {
  const vat = quarterVat(quarterMonths, year, quarter)
  // Keeps all that quarterVat returns and adds a subtitle with the quarter and its first and last
  // day, shared by the VAT reports.
  return { ...vat, subtitle: ltr(`${year} — Q${quarter} (${vat.from} → ${vat.to})`) }
}

/**
 * The Record type demands a builder for each kind, so a new kind doesn't compile until it has one
 * here.
 */
const BUILDERS: Record<PlatformReportKind, (inputs: ReportInputs) => ReportParts> = {
  pnl({ months, lang }) {
    // Key figures and table come from one call, so both rest on the same monthly figures.
    const { rows, total } = monthlyFigures(months)
    return {
      kpis: [
        kpi('net_revenue', total.net),
        kpi('expenses', total.expenses),
        kpi('profit', total.profit, gain(total.profit)),
      ],
      sections: [
        {
          columns: [
            ...[text('month', 'month'), money('revenue', 'revenue_gross'), money('credits', 'credit_notes')],
            ...[money('net', 'net_revenue'), money('expenses', 'expenses_net'), strong(money('profit', 'profit'))],
          ],
          rows,
          empty: platformReportText(lang, 'no_data'),
        },
      ],
    }
  },

  rev_plan: ({ revenue, lang }) =>
    revenueReport(
      'plan',
      revenue.map(group => ({ ...group, key: planName(lang, group.key) })),
      lang,
    ),
  rev_customer: ({ revenue, lang }) => revenueReport('customer', revenue, lang),

  exp_cat: ({ expenses, lang }) => ({
    sections: [
      {
        columns: [
          ...[text('key', 'category'), figure('count', 'count'), money('net', 'net'), money('vat', 'input_vat')],
          money('gross', 'total'),
        ],
        rows: expenses.map(group => ({ ...group, key: PLATFORM_EXPENSE_CATEGORIES[group.key][lang] })),
        empty: platformReportText(lang, 'no_data'),
      },
    ],
  }),

  vat(inputs) {
    const { lang, waiting } = inputs
    const vat = quarterOf(inputs)
    const line = (name: Key, net: number | null, amount: number) => ({
      item: platformReportText(lang, name),
      net,
      vat: amount,
    })
    // base_note has to stay first: the tab leaves out the first note when it shows the notes of
    // this report. The note on waiting payments joins in only when there are some.
    const notes: [Key, Record<string, string>][] = [
      ['base_note', {}],
      ['vat_counts', { invoices: formatInt(vat.invoiceCount), credits: formatInt(vat.creditCount) }],
      ...(waiting.count > 0 ? [['vat_waiting', { n: formatInt(waiting.count) }] as [Key, Record<string, string>]] : []),
      ['vat_review', {}],
    ]
    // Credits are negated to read as deductions, while purchases stand as they are. The last line
    // has no net amount, and its name follows the sign that the amount keeps: -18 shows as
    // refundable with -18, and 0 counts as payable. The columns aren't summed, since the lines
    // already hold subtotals.
    return {
      orientation: 'portrait',
      subtitle: vat.subtitle,
      sections: [
        {
          columns: inOrder([text('item', 'item'), amount('net', 'before_vat'), strong(amount('vat', 'vat_amount'))]),
          rows: [
            line('taxable_sales', vat.outNet, vat.outVat),
            line('less_credits', -vat.crNet, -vat.crVat),
            line('net_sales', vat.netSales, vat.netOutputVat),
            line('taxable_purchases', vat.inputBase, vat.inputVat),
            line(vat.payable >= 0 ? 'vat_payable' : 'vat_refundable', null, vat.payable),
          ],
        },
      ],
      notes: notes.map(([name, values]) => fillCounts(platformReportText(lang, name), values)),
    }
  },

  // The days left are a plain number column without a sum, as days of different invoices don't add
  // up to anything.
  deferred: ({ deferred, today, lang }) => ({
    subtitle: today,
    sections: [
      {
        columns: [
          ...[text('number', 'invoice'), text('customer', 'customer'), date('period_end', 'period_ends')],
          { key: 'days_left', label: label('days_left'), type: 'num' },
          ...[money('net', 'net'), strong(money('deferred', 'deferred'))],
        ],
        rows: deferred,
        empty: platformReportText(lang, 'nothing_deferred'),
      },
    ],
  }),

  // The rows of registers come in pages.
  sales_reg: ({ lang }) => ({
    sections: [{ columns: documentColumns(lang), empty: platformReportText(lang, 'no_records') }],
  }),
  credit_reg: ({ lang }) => ({
    sections: [{ columns: documentColumns(lang), empty: platformReportText(lang, 'no_records') }],
  }),
  exp_reg: ({ lang }) => ({
    sections: [{ columns: expenseColumns(lang), empty: platformReportText(lang, 'no_expenses') }],
  }),

  // The documents' section has columns but no rows, unlike the purchases, whose rows come with the
  // figures. The last key figure changes its name with the sign, as in the vat report.
  vat_detail(inputs) {
    const { lang, purchases } = inputs
    const vat = quarterOf(inputs)
    return {
      subtitle: vat.subtitle,
      kpis: [
        kpi('output_vat', vat.netOutputVat),
        kpi('input_vat', vat.inputVat),
        kpi(vat.payable >= 0 ? 'payable' : 'refundable', vat.payable),
      ],
      sections: [
        { title: label('sales_and_credits'), columns: documentColumns(lang), empty: '—' },
        {
          title: label('purchases'),
          columns: [
            ...[date('date', 'date'), text('vendor', 'vendor'), text('ref', 'vendor_invoice'), money('net', 'net')],
            ...[money('vat_amount', 'vat'), money('amount', 'total')],
          ],
          rows: purchases.rows,
          empty: '—',
        },
      ],
    }
  },

  cust_stmt({ account, customer, from, lang }) {
    const { lines, balance } = customerStatement(account, from)
    // Needs an entry for each kind of line, the opening one included, which is no movement.
    const details = {
      opening: 'owed_before',
      invoice: 'a_invoice',
      credit_note: 'st_credit',
      payment: 'a_payment',
      refund: 'a_refund',
    } as const
    // A balance of 0.01 is marked bad; up to 0.005, and below 0 when the customer is in credit, it
    // is good. Debit and credit are summed, but the balance isn't, being a running total already.
    // The opening line has neither debit nor credit, so those sums cover the movements alone. With
    // no customer chosen, the empty table asks for one.
    return {
      orientation: 'portrait',
      subtitle: customer,
      kpis: [kpi('balance_due', balance, balance > 0.005 ? 'bad' : 'good')],
      sections: [
        {
          columns: inOrder([
            ...[date('date', 'date'), text('ref', 'ref'), text('detail', 'detail'), money('debit', 'debit')],
            ...[money('credit', 'credit'), strong(amount('balance', 'balance'))],
          ]),
          rows: lines.map(line => ({ ...line, detail: platformReportText(lang, details[line.kind]) })),
          empty: platformReportText(lang, customer ? 'no_records' : 'pick_customer'),
        },
      ],
    }
  },

  sales_sum({ sales, lang }) {
    const section = (title: Key, key: Key, rows: SalesGroup[]): ReportSection => ({
      title: label(title),
      columns: [
        ...[text('key', key), figure('invoices', 'invoices'), money('net', 'net'), money('vat', 'vat')],
        money('total', 'total'),
      ],
      rows,
      empty: '—',
    })
    // The months alone are added up, since plans and customers group sales too and would count
    // them again. Without months the sum is 0.
    const total = roundCents(sales.months.reduce((sum, month) => sum + month.total, 0))
    return {
      kpis: [
        kpi('sales_total', total),
        kpi('collected', sales.paid, 'good'),
        kpi('outstanding', sales.unpaid, sales.unpaid > 0 ? 'bad' : 'good'),
      ],
      sections: [
        section('by_month', 'month', sales.months),
        section(
          'by_plan',
          'plan',
          sales.plans.map(group => ({ ...group, key: planName(lang, group.key) })),
        ),
        section('by_customer', 'customer', sales.customers),
      ],
      notes: [platformReportText(lang, 'sales_note')],
    }
  },

  income({ months, revenue, expenses, lang }) {
    const { total } = monthlyFigures(months)
    const of = (key: Key) => platformReportText(lang, key)
    // Without net revenue there is nothing to divide by, hence the dash. A profit of 50 on 200
    // gives 25%, and a loss gives a margin below 0.
    const margin = total.net ? `${roundCents((total.profit / total.net) * 100)}%` : '—'
    // Credits and expenses are negated, so the lines can be read downwards: 200 of revenue, no
    // credits and 150 of expenses end in 50. Subtotals stand in the same column, which is why it
    // has no sum. The tab makes a row bold when it has the field strong at all, so other rows
    // leave it out rather than set it to false.
    return {
      orientation: 'portrait',
      kpis: [
        kpi('net_revenue', total.net),
        kpi('expenses', total.expenses),
        kpi('net_profit', total.profit, gain(total.profit)),
        { label: label('margin'), value: margin },
      ],
      sections: [
        {
          columns: inOrder([text('item', 'item'), strong(amount('amount', 'amount_sar'))]),
          rows: [
            ...revenue.map(({ key, net }) => ({ item: `${of('a_revenue')} — ${planName(lang, key)}`, amount: net })),
            { item: of('less_credits'), amount: -total.credits, strong: true },
            { item: of('net_revenue'), amount: total.net, strong: true },
            ...expenses.map(({ key, net }) => ({
              item: `${of('a_expense')} — ${PLATFORM_EXPENSE_CATEGORIES[key][lang]}`,
              amount: -net,
            })),
            { item: of('total_expenses'), amount: -total.expenses, strong: true },
            { item: of('profit_or_loss'), amount: total.profit, strong: true },
          ],
        },
      ],
      notes: [of('base_note'), of('income_note')],
    }
  },

  trial({ journal, accounts, lang }) {
    const { rows, debit, credit, balanced } = trialBalance(journal, accounts, lang)
    // Colours the credit total and the status together; the debit total stays plain.
    const tone = balanced ? 'good' : 'bad'
    return {
      orientation: 'portrait',
      kpis: [
        kpi('total_debit', debit),
        kpi('total_credit', credit, tone),
        { label: label('status'), value: platformReportText(lang, balanced ? 'balanced' : 'unbalanced'), tone },
      ],
      sections: [
        {
          columns: [
            ...[text('account', 'account'), text('name', 'account_name'), money('debit', 'debits')],
            ...[money('credit', 'credits'), money('debit_balance', 'debit_balance')],
            money('credit_balance', 'credit_balance'),
          ],
          rows,
          empty: platformReportText(lang, 'no_movements'),
        },
      ],
      notes: [platformReportText(lang, 'base_note'), platformReportText(lang, 'trial_note')],
    }
  },

  partners_pack(inputs) {
    const { months, totals, partners, entries, periods, from, to, lang } = inputs
    const { rows, total } = monthlyFigures(months)
    const vat = quarterOf(inputs)
    // A loss isn't shared out: with a profit of -500 each partner's share is 0, while the key
    // figure still shows -500.
    const shared = Math.max(0, total.profit)
    // Each share is rounded by itself, so the shares needn't add up to the profit: 33.33% of 1000
    // is 333.3, and three of them make 999.9. Partners who aren't active get no share but stay
    // among the accounts, where their entries still count. There the ledger rows of each statement
    // are taken off, and the sums alone fill the line.
    return {
      subtitle: ltr(`${from} → ${to}`),
      kpis: [
        kpi('net_revenue', total.net),
        kpi('expenses', total.expenses),
        kpi('net_profit', total.profit, gain(total.profit)),
        kpi('unpaid_invoices', totals.unpaid),
      ],
      sections: [
        {
          title: PLATFORM_REPORT_KINDS.pnl,
          columns: [
            ...[text('month', 'month'), money('net', 'net_revenue'), money('expenses', 'expenses')],
            strong(money('profit', 'profit')),
          ],
          rows,
          empty: '—',
        },
        {
          title: label('shares'),
          columns: [
            text('name', 'partner'),
            // Thirds differ by a hundredth.
            { key: 'share', label: label('share'), type: 'pct' },
            money('amount', 'share_of_profit'),
          ],
          rows: partners
            .filter(({ active }) => active)
            .map(({ name, share_percent }) => ({
              name,
              share: `${share_percent}%`,
              amount: roundCents((shared * share_percent) / 100),
            })),
          empty: '—',
        },
        {
          title: label('periods'),
          columns: [
            ...[text('label', 'period'), { ...text('range', 'range'), ltr: true }, money('profit', 'profit')],
            ...[money('reserve_amount', 'reserve'), money('distributable', 'distributed'), text('state', 'status')],
          ],
          rows: periods.map(period => ({
            ...period,
            range: `${period.period_from} → ${period.period_to}`,
            state: PERIOD_STATUSES[period.status][lang],
          })),
          empty: '—',
        },
        {
          title: label('accounts'),
          columns: [
            ...[text('name', 'partner'), money('shares', 'shares_booked'), money('withdrawals', 'withdrawals')],
            ...[money('contributions', 'contributions'), money('adjustments', 'adjustments')],
            strong(money('closing', 'balance')),
          ],
          rows: partnerStatements(partners, entries).map(({ partner, rows: _, ...sums }) => ({
            name: partner.name,
            ...sums,
          })),
          empty: '—',
        },
        {
          title: label('vat_position'),
          columns: inOrder([text('item', 'item'), strong(amount('amount', 'amount'))]),
          rows: [
            { item: platformReportText(lang, 'output_vat_long'), amount: vat.netOutputVat },
            { item: platformReportText(lang, 'input_vat'), amount: vat.inputVat },
            {
              item: platformReportText(lang, vat.payable >= 0 ? 'payable_long' : 'refundable_long'),
              amount: vat.payable,
            },
          ],
        },
      ],
      notes: [platformReportText(lang, 'base_note'), platformReportText(lang, 'partners_note')],
    }
  },
}

/** A report of the books, for the screen, for paper and for files. */
export function buildPlatformReport(kind: PlatformReportKind, inputs: ReportInputs): ReportSpec {
  const { lang, settings, from, to } = inputs
  // The builder's parts are spread last and so replace the defaults for orientation and notes.
  // Notes are replaced whole, not added to: a builder that brings its own has to repeat base_note
  // if it is to appear. Kinds in WITHOUT_PERIOD get no period, though from and to are still in
  // their inputs.
  return {
    title: PLATFORM_REPORT_KINDS[kind][lang],
    lang,
    settings,
    orientation: 'landscape',
    period: WITHOUT_PERIOD.has(kind) ? undefined : { from, to },
    notes: [platformReportText(lang, 'base_note')],
    ...BUILDERS[kind](inputs),
  }
}
