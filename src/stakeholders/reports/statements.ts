import type {
  Stakeholder,
  StakeholderAsset,
  StakeholderContract,
  StakeholderMovement,
} from '../../foundation/backend/schema'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { keyValueRowsHtml, letterheadHtml, signaturesHtml } from '../../foundation/paper/letterhead'
import type { LetterheadSettings, ReportSection, ReportSpec } from '../../foundation/paper/reportSpec'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { escapeHtmlText } from '../../foundation/text/html'
import type { Lang } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatAmount, formatRiyals, roundCents, SAR } from '../../foundation/text/numbers'
import { ledgerStatement, SETTLED, type StakeholderSummary } from '../accounts/accounts'
import { percentText } from '../percentColumn'
import {
  ASSET_KINDS,
  CONTRACT_KINDS,
  CONTRACT_STATUSES,
  movementName,
  PAYMENT_METHODS,
  STAKEHOLDER_KINDS,
} from '../vocabulary'
import { statementText } from './texts'

type TextKey = Parameters<typeof statementText>[1]

export interface Paper {
  lang: Lang
  settings: LetterheadSettings
}

export interface Books {
  revenue: number
  expenses: number
  profit: number
}

/** An account over a period: its posted movements in it, and who it belongs to. */
export interface AccountPeriod {
  party: Stakeholder
  movements: readonly StakeholderMovement[]
  /** Owed to him before the period. */
  opening: number
  from: string
  to: string
  /** Absent for whoever takes no part on the last day. */
  summary?: StakeholderSummary
}

const detailsOf = ({ ref, note }: StakeholderMovement): string => [ref, note].filter(Boolean).join(' — ')

/** Who owes whom; the texts are those of the reader. */
function balanceText(balance: number, lang: Lang, keys: readonly [owed: TextKey, owes: TextKey, settled: TextKey]) {
  const key = keys[balance > SETTLED ? 0 : balance < -SETTLED ? 1 : 2]
  return fillTemplate(statementText(lang, key), { amount: SAR(Math.abs(balance)) })
}

export const balanceSentence = (balance: number, lang: Lang): string =>
  balanceText(balance, lang, ['company_owes', 'party_owes', 'settled'])

/** The detailed account of one stakeholder. */
export function stakeholderStatementSpec(account: AccountPeriod, { lang, settings }: Paper): ReportSpec {
  const { party, from, to, summary } = account
  const { opening, credit, debit, closing, rows } = ledgerStatement(account.movements, party.id, account)
  const text = (key: TextKey) => statementText(lang, key)
  const columns: ReportColumn<(typeof rows)[number]>[] = [
    { key: 'entry_date', label: text('date'), type: 'date', ltr: true },
    { key: 'kind', label: text('movement'), strong: true, text: row => movementName(row, lang) },
    { key: 'details', label: text('description'), text: detailsOf },
    {
      key: 'out',
      label: text('out'),
      type: 'money',
      total: 'sum',
      value: ({ direction, amount }) => (direction === 'debit' ? amount : null),
    },
    {
      key: 'in',
      label: text('in'),
      type: 'money',
      total: 'sum',
      value: ({ direction, amount }) => (direction === 'credit' ? amount : null),
    },
    { key: 'balance', label: text('balance'), type: 'money' },
  ]
  return {
    title: text('statement'),
    subtitle: party.name,
    lang,
    settings,
    orientation: 'portrait',
    period: { from, to },
    parties: [
      {
        title: text('details'),
        rows: [
          [text('name'), party.name],
          [text('kind'), STAKEHOLDER_KINDS[party.kind][lang]],
          [text('ownership'), summary && percentText(summary.ownership)],
          [text('profit_pct'), summary && percentText(summary.profit)],
          [text('capital'), summary && formatAmount(summary.capital)],
        ],
      },
    ],
    kpis: [
      { label: text('opening'), value: formatAmount(opening) },
      { label: text('added'), value: formatAmount(credit), tone: 'good' },
      { label: text('withdrawn'), value: formatAmount(debit), tone: debit ? 'warn' : undefined },
      { label: text('closing'), value: formatAmount(closing) },
    ],
    sections: [
      {
        columns,
        rows,
        index: true,
        empty: text('none_in_period'),
        opening: { label: text('opening_balance'), values: { balance: opening } },
        closing: { label: balanceSentence(closing, lang), values: { balance: closing } },
      } satisfies ReportSection<(typeof rows)[number]>,
    ],
    notes: [text('sign_note')],
  }
}

interface ProfitIncome {
  title: string
  from: string
  to: string
  books: Books
  /** What a profit period says of it. */
  period?: { reserve: number; distributable: number }
  rows: StakeholderSummary[]
}

/** What the company earned, and what that means for each stakeholder. */
export function profitIncomeSpec(
  { title, from, to, books, period, rows }: ProfitIncome,
  { lang, settings }: Paper,
): ReportSpec {
  const text = (key: TextKey) => statementText(lang, key)
  const columns: ReportColumn<StakeholderSummary>[] = [
    { key: 'name', label: text('name'), strong: true },
    { key: 'kind', label: text('kind'), text: ({ kind }) => STAKEHOLDER_KINDS[kind][lang] },
    { key: 'ownership', label: `${text('owned')} %`, type: 'money' },
    {
      key: 'profit',
      label: lang === 'ar' ? `${text('profit_percent')} %` : text('profit_percent'),
      type: 'money',
      total: 'sum',
    },
    { key: 'profit_share', label: text('his_share'), type: 'money', total: 'sum' },
    { key: 'contributions', label: text('his_contributions'), type: 'money', total: 'sum' },
    { key: 'withdrawals', label: text('his_withdrawals'), type: 'money', total: 'sum' },
    { key: 'balance', label: text('his_balance'), type: 'money', total: 'sum' },
  ]
  return {
    title,
    subtitle: text('profit_report_sub'),
    lang,
    settings,
    orientation: 'landscape',
    period: { from, to },
    kpis: [
      { label: text('total_income'), value: formatAmount(books.revenue) },
      { label: text('total_expenses'), value: formatAmount(books.expenses) },
      { label: text('net_profit'), value: formatAmount(books.profit), tone: books.profit < 0 ? 'warn' : 'good' },
      { label: text('kept'), value: formatAmount(period?.reserve) },
      { label: text('to_distribute'), value: formatAmount(period?.distributable) },
    ],
    sections: [
      { columns, rows, index: true, empty: text('no_stakeholders') } satisfies ReportSection<StakeholderSummary>,
    ],
    notes: [text('books_note'), text('sign_note')],
  }
}

type Names = (partyId: string | null) => string

interface Withdrawals {
  rows: StakeholderMovement[]
  nameOf: Names
  from?: string
  to?: string
  /** What they were chosen by. */
  filters?: ReportSpec['filters']
}

export function withdrawalsSpec(
  { rows, nameOf, from, to, filters }: Withdrawals,
  { lang, settings }: Paper,
): ReportSpec {
  const text = (key: TextKey) => statementText(lang, key)
  const columns: ReportColumn<StakeholderMovement>[] = [
    { key: 'entry_date', label: text('date'), type: 'date', ltr: true },
    { key: 'name', label: text('name'), strong: true, text: ({ party_id }) => nameOf(party_id) },
    { key: 'method', label: text('method'), text: ({ method }) => PAYMENT_METHODS[method][lang] },
    { key: 'note', label: text('description') },
    {
      key: 'amount',
      label: text('amount'),
      type: 'money',
      total: 'sum',
      // What the books took back comes off.
      value: ({ direction, amount }) => (direction === 'debit' ? amount : -amount),
    },
  ]
  return {
    title: text('withdrawals'),
    lang,
    settings,
    orientation: 'portrait',
    period: { from, to },
    filters,
    sections: [
      { columns, rows, index: true, empty: text('no_withdrawals') } satisfies ReportSection<StakeholderMovement>,
    ],
  }
}

/** The columns of the company's and its partners' assets, for screen and paper. */
export const assetColumns = (nameOf: Names, lang: Lang): ReportColumn<StakeholderAsset>[] => [
  { key: 'name', label: statementText(lang, 'asset'), strong: true },
  { key: 'kind', label: statementText(lang, 'type'), text: ({ kind }) => ASSET_KINDS[kind][lang] },
  {
    key: 'party_id',
    label: statementText(lang, 'owner'),
    text: ({ party_id }) => (party_id ? nameOf(party_id) : statementText(lang, 'company')),
  },
  { key: 'share_pct', label: statementText(lang, 'share'), ltr: true, text: ({ share_pct }) => percentText(share_pct) },
  { key: 'value', label: statementText(lang, 'value'), type: 'money', total: 'sum' },
  { key: 'acquired_on', label: statementText(lang, 'acquired'), type: 'date', ltr: true },
  { key: 'location', label: statementText(lang, 'location') },
]

export const assetsRegisterSpec = (rows: StakeholderAsset[], nameOf: Names, { lang, settings }: Paper): ReportSpec => ({
  title: statementText(lang, 'assets'),
  lang,
  settings,
  orientation: 'landscape',
  sections: [
    {
      columns: assetColumns(nameOf, lang),
      rows,
      index: true,
      empty: statementText(lang, 'no_assets'),
    } satisfies ReportSection<StakeholderAsset>,
  ],
})

export const contractColumns = (nameOf: Names, lang: Lang): ReportColumn<StakeholderContract>[] => [
  { key: 'title', label: statementText(lang, 'contract'), strong: true },
  { key: 'party_id', label: statementText(lang, 'party'), text: ({ party_id }) => nameOf(party_id) },
  { key: 'kind', label: statementText(lang, 'type'), text: ({ kind }) => CONTRACT_KINDS[kind][lang] },
  { key: 'start_date', label: statementText(lang, 'start'), type: 'date', ltr: true },
  { key: 'end_date', label: statementText(lang, 'end'), type: 'date', ltr: true },
  { key: 'value', label: statementText(lang, 'value'), type: 'money', total: 'sum' },
  { key: 'status', label: statementText(lang, 'status'), text: ({ status }) => CONTRACT_STATUSES[status][lang] },
]

export const contractsSpec = (rows: StakeholderContract[], nameOf: Names, { lang, settings }: Paper): ReportSpec => ({
  title: statementText(lang, 'contracts'),
  lang,
  settings,
  orientation: 'landscape',
  sections: [
    {
      columns: contractColumns(nameOf, lang),
      rows,
      index: true,
      empty: statementText(lang, 'no_contracts'),
    } satisfies ReportSection<StakeholderContract>,
  ],
})

/** The same account as a letter, in words that need no bookkeeper. */
export function plainStatementHtml(account: AccountPeriod, books: Books | null, { lang, settings }: Paper): string {
  const { party, from, to, summary } = account
  const { opening, credit, debit, closing, rows } = ledgerStatement(account.movements, party.id, account)
  const text = (key: TextKey, values = {}) => fillTemplate(statementText(lang, key), values)
  const cells = (values: unknown[], tag = 'td') =>
    `<tr>${values.map(value => `<${tag}>${escapeHtmlText(value)}</${tag}>`).join('')}</tr>`

  const adjustment = books && roundCents(books.profit - (books.revenue - books.expenses))
  const sentences = [
    text('during', { from: ltr(from), to: ltr(to) }),
    books &&
      text(adjustment ? 'company_adjusted' : 'company_earned', {
        revenue: SAR(books.revenue),
        expenses: SAR(books.expenses),
        adjustment: SAR(adjustment),
        profit: SAR(books.profit),
      }),
    summary &&
      text('your_shares', { profit: formatRiyals(summary.profit), ownership: formatRiyals(summary.ownership) }),
    text('your_account', { added: SAR(credit), withdrawn: SAR(debit) }),
    balanceText(closing, lang, ['owed_to_you', 'you_owe', 'you_are_settled']),
  ]
  const heads = [
    ...[text('date'), text('letter_movement'), text('description'), text('letter_out'), text('letter_in')],
    text('balance'),
  ]
  const movements = rows.map(row =>
    cells([
      ...[row.entry_date.slice(0, 10), movementName(row, lang), detailsOf(row)],
      row.direction === 'debit' ? SAR(row.amount) : '',
      row.direction === 'credit' ? SAR(row.amount) : '',
      SAR(row.balance),
    ]),
  )
  return letterheadHtml({
    title: text('letter'),
    lang,
    settings,
    body: [
      `<table>${keyValueRowsHtml([
        [text('name'), party.name],
        [text('kind'), STAKEHOLDER_KINDS[party.kind][lang]],
        [text('letter_opening'), SAR(opening)],
        [text('letter_closing'), SAR(closing)],
      ])}</table>`,
      ...sentences.flatMap(sentence => (sentence ? [`<p>${escapeHtmlText(sentence)}</p>`] : [])),
      `<table><thead>${cells(heads, 'th')}</thead><tbody>`,
      movements.join('') || `<tr><td colspan="6">${escapeHtmlText(text('no_movements'))}</td></tr>`,
      `</tbody></table><p class="note">${escapeHtmlText(text('letter_note'))}</p>`,
      signaturesHtml([text('finance_manager'), text('signer')]),
    ].join(''),
  })
}
