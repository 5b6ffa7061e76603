import { enteredAmount, num, roundMoney, toLatinDigits } from '../../foundation/text/numbers'
import { plain } from '../../foundation/text/textSearch'
import { DEBT_ACCOUNTS, type DebtAccount, type OpeningDebt } from './openingLines'

/** Where a sheet says how much somebody owed: in one column, or in one less another. */
export interface DebtColumns {
  more: number
  less?: number
}

/** What was copied out of a sheet of debts. */
export interface DebtSheet {
  headings: string[]
  /** Those below the headings, each with its line in the sheet. */
  rows: { line: number; cells: string[] }[]
  /** The column of the names. */
  name: number
  /** All columns that can hold what is owed, the likeliest first. */
  amounts: DebtColumns[]
}

/** What could not be read, with its line in the sheet. */
export interface UnreadCell {
  line: number
  text: string
}

// Headings as searches compare them.
const NAME = /اسم|name/
const PARTY = /عميل|عملاء|مورد|customer|client|supplier|vendor/
const NUMBER = /رقم|كود|رمز|\b(no|id|code|number)\b/
const BALANCE = /رصيد|مديوني|balance/
const DEBIT = /مدين(?!ه)|debit/ // not the city
const CREDIT = /داين|credit(?! (limit|days|terms|period))/
const AMOUNT = /مبلغ|مستحق|amount|outstanding/

const SUMS = ['الإجمالي', 'المجموع', 'Total'].map(plain)
const isSum = (cell: string): boolean => SUMS.includes(plain(cell).replace(/^\P{L}+|\P{L}+$/gu, ''))

/** "500.00-" and "1250,50" are amounts of sheets, and a dash is nothing. Null for what is no amount. */
function sheetAmount(cell: string): number | null {
  const text = toLatinDigits(cell)
    .replaceAll('،', ',')
    .replace(/[–—]/g, '-')
    .replace(/^(.*\d.*?)\s*-$/, '-$1')
    .replace(
      /(?<![\d.,])(\d{1,3}(?:\.\d{3})+|\d+),(\d\d?)(?!\d)/,
      (_, whole, part) => `${whole.replaceAll('.', '')}.${part}`,
    )
  const amount = enteredAmount(text)
  return amount === null ? null : num(amount)
}
const isAmount = (cell: string): boolean => /\p{Nd}/u.test(cell) && sheetAmount(cell) !== null

const most = (cells: string[], test: (cell: string) => boolean) => cells.filter(test).length * 2 > cells.length

/** Phones and tax numbers are long or begin with 0, and codes follow each other. */
function areNumbers(cells: string[]): boolean {
  const numbers = cells.map(cell => toLatinDigits(cell).replace(/[\s-]/g, ''))
  const follow = numbers.every((number, at) => at === 0 || Number(number) === Number(numbers[at - 1]) + 1)
  return (follow && numbers.length > 2) || most(numbers, number => /^(\+?\d{9,}|0\d+)$/.test(number))
}

/** Usually the row above the first amounts. Reports begin with a title, and some debtors owe nothing. */
function headingRow(rows: string[][]): number {
  const columns = (row: string[] = []) =>
    row.map(plain).filter(text => [NAME, PARTY, BALANCE, DEBIT, CREDIT, AMOUNT].some(words => words.test(text))).length
  let best =
    Math.max(
      rows.findIndex(row => row.some(isAmount)),
      0,
    ) - 1
  for (const [at, row] of rows.entries()) {
    if (!row.some(isAmount) && columns(row) > Math.max(columns(rows[best]), 1)) best = at
  }
  return best
}

/** Reads how a copied sheet is made; null for what holds no debts, such as a name alone. */
export function debtSheet(text: string, account: `${DebtAccount}`): DebtSheet | null {
  const lines = text
    // A cell of several lines stands in quotes.
    .replace(/(?<=^|[\t\n])"((?:[^"\t]|"")*)"(?=[\t\r\n]|$)/g, (_, cell) =>
      cell.replaceAll('""', '"').replace(/\s+/g, ' '),
    )
    .split(/\r?\n/)
    .map(row => row.split('\t').map(cell => cell.trim()))
  const heading = headingRow(lines)
  const headings = lines[heading] ?? []
  const rows = lines.map((cells, at) => ({ line: at + 1, cells })).slice(heading + 1)

  const words = headings.map(plain)
  const called = (heading: RegExp, but?: RegExp) =>
    words.flatMap((text, column) => (heading.test(text) && !but?.test(text) ? [column] : []))
  const columns = Array.from({ length: Math.max(...lines.map(row => row.length)) }, (_, column) =>
    rows.map(({ cells }) => cells[column] ?? '').filter(cell => /[\p{L}\p{Nd}]/u.test(cell)),
  )

  const texts = [...columns.keys()].filter(column => !most(columns[column], isAmount) && columns[column].length > 0)
  const name =
    [...called(NAME, NUMBER), ...called(PARTY, NUMBER)].find(column => texts.includes(column)) ??
    texts.find(column => !most(columns[column], cell => /\p{Nd}/u.test(cell))) ??
    texts[0]
  if (name === undefined) return null

  const debit = called(DEBIT).at(-1)
  const credit = called(CREDIT).at(-1)
  const [more, less] = DEBT_ACCOUNTS[account] === 'debit' ? [debit, credit] : [credit, debit]
  const balance = called(BALANCE)
    .filter(column => !DEBIT.test(words[column]) && !CREDIT.test(words[column]))
    .at(-1)
  const single = [...columns.keys()]
    // What stands before the names numbers them.
    .filter(column => column !== balance && (column > name || AMOUNT.test(words[column] ?? '')))
    .filter(column => most(columns[column], isAmount) && !areNumbers(columns[column]))
    .sort((a, b) => Number(AMOUNT.test(words[b] ?? '')) - Number(AMOUNT.test(words[a] ?? '')) || b - a)
  const amounts = [
    ...(balance === undefined ? [] : [{ more: balance }]),
    ...(more === undefined || less === undefined ? [] : [{ more, less }]),
    ...single.map(column => ({ more: column })),
  ]
  return amounts.length > 0 ? { headings, rows, name, amounts } : null
}

/** Who owed how much by some columns of a sheet, and what in them nobody can read. */
export function debtsIn({ rows, name }: DebtSheet, { more, less }: DebtColumns) {
  const debts: OpeningDebt[] = []
  const unread: UnreadCell[] = []
  for (const { line, cells } of rows) {
    if (cells.some(isSum)) continue
    const texts = [more, less].map(column => cells[column ?? -1] ?? '')
    const [added, taken] = texts.map(sheetAmount)
    const owed = added === null || taken === null ? null : roundMoney(added - Math.abs(taken))
    if (owed === 0) continue
    if (owed !== null && cells[name]) debts.push({ name: cells[name], amount: String(owed), line })
    else unread.push({ line, text: [cells[name], ...texts].filter(Boolean).join(' — ') })
  }
  return { debts, unread }
}
