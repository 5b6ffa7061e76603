import { groupBy } from '../../perList'
import type { Bilingual } from '../../text/language'
import { textOf } from '../../text/numbers'
import { pickLang } from '../../text/pickLang'
import { plain, plainTexts } from '../../text/textSearch'
import { type AnyColumn, cellValue, isMissing, isNumericType } from '../table/columns'

const TEXT_OPERATORS = ['contains', 'not_contains', 'eq', 'empty', 'not_empty'] as const
const NUMBER_OPERATORS = ['gte', 'lte', 'eq', 'between', 'empty', 'not_empty'] as const
export type Operator = (typeof TEXT_OPERATORS | typeof NUMBER_OPERATORS)[number]

export const OPERATOR_LABELS: Record<Operator, Bilingual> = {
  contains: { ar: 'يحتوي', en: 'contains' },
  not_contains: { ar: 'لا يحتوي', en: 'does not contain' },
  eq: { ar: 'يساوي', en: 'equals' },
  empty: { ar: 'فارغ', en: 'is empty' },
  not_empty: { ar: 'غير فارغ', en: 'is not empty' },
  gte: { ar: 'أكبر من أو يساوي', en: '≥' },
  lte: { ar: 'أصغر من أو يساوي', en: '≤' },
  between: { ar: 'بين', en: 'between' },
}

/** What a user wants of the values of one column; key and operator are empty until chosen. */
export interface ReportCondition {
  key: string
  op: Operator | ''
  value: string
  value2: string
}

/** How a user changed a report table. */
export interface ReportOptions {
  hidden: string[]
  group: string
  conds: ReportCondition[]
}

export const operatorsFor = (column: Pick<AnyColumn, 'type'>): readonly Operator[] =>
  isNumericType(column.type) ? NUMBER_OPERATORS : TEXT_OPERATORS

export const takesValue = (operator: Operator | ''): boolean => operator !== 'empty' && operator !== 'not_empty'

const isActive = ({ key, op, value }: ReportCondition): boolean =>
  key !== '' && (!takesValue(op) || value.trim() !== '')

/** A number as typed, with or without separators; an empty text is 0. */
const looseNumber = (value: unknown): number => {
  const number = Number(textOf(value).replace(/[,\s]/g, ''))
  return Number.isFinite(number) ? number : Number.NaN
}

function numberTest({ op, value, value2 }: ReportCondition): (cell: unknown) => boolean {
  const wanted = looseNumber(value)
  const second = value2.trim() ? looseNumber(value2) : Number.NaN
  if (Number.isNaN(wanted)) return () => true
  const tests: Partial<Record<Operator, (cell: number) => boolean>> = {
    gte: cell => cell >= wanted,
    lte: cell => cell <= wanted,
    eq: cell => Math.abs(cell - wanted) < 0.005,
    // The bounds may come in either order, and the second one is optional.
    between: cell =>
      Number.isNaN(second) ? cell >= wanted : cell >= Math.min(wanted, second) && cell <= Math.max(wanted, second),
  }
  const test = op && tests[op]
  return cell => {
    const number = looseNumber(cell)
    return !Number.isNaN(number) && (!test || test(number))
  }
}

/** For texts as searches compare them. */
function textTest({ op, value }: ReportCondition): (text: string) => boolean {
  const wanted = plain(value.trim())
  if (op === 'contains') return text => text.includes(wanted)
  if (op === 'not_contains') return text => !text.includes(wanted)
  return text => op !== 'eq' || text === wanted
}

/** The rows that pass a condition. Each text is compared once, so that a long list follows every key. */
function narrowed<Row extends object>(
  rows: Row[],
  column: AnyColumn<Row> | undefined,
  condition: ReportCondition,
): Row[] {
  if (!column || !isActive({ ...condition, key: column.key })) return rows
  const cells = rows.map(row => cellValue(column, row))
  if (isNumericType(column.type) && takesValue(condition.op)) {
    const test = numberTest(condition)
    return rows.filter((_, at) => test(cells[at]))
  }
  const texts = cells.map(cell => textOf(cell).trim())
  if (!takesValue(condition.op)) return rows.filter((_, at) => (texts[at] === '') === (condition.op === 'empty'))
  const test = textTest(condition)
  const different = [...new Set(texts)]
  const compared = plainTexts(different)
  const fitting = new Set(different.filter((_, at) => test(compared[at])))
  return rows.filter((_, at) => fitting.has(texts[at]))
}

/** @spare */
export const conditionMatches = <Row extends object>(
  row: Row,
  column: AnyColumn<Row> | undefined,
  condition: ReportCondition,
): boolean => narrowed([row], column, condition).length > 0

/** The rows that pass every condition that says enough to be one. */
export const applyConditions = <Row extends object>(
  rows: Row[],
  columns: AnyColumn<Row>[],
  conditions: ReportCondition[],
): Row[] =>
  conditions.filter(isActive).reduce((left, condition) => {
    const column = columns.find(({ key }) => key === condition.key)
    return narrowed(left, column, condition)
  }, rows)

export interface RowGroup<Row> {
  label: string
  rows: Row[]
}

/** The rows by the text of a column, the groups in the order of their first rows. */
export function groupRows<Row extends object>(rows: Row[], column?: AnyColumn<Row>): RowGroup<Row>[] | null {
  if (!column) return null
  const labelOf = (row: Row) => {
    const value = cellValue(column, row)
    return isMissing(value) ? '—' : textOf(value)
  }
  return [...groupBy(rows, labelOf)].map(([label, members]) => ({ label, rows: members }))
}

/** The conditions as a printed report names them. */
export function conditionFilterLines(
  conditions: ReportCondition[],
  columns: AnyColumn[],
  operatorLabel: (operator: Operator) => string,
  lang = 'ar',
): [label: string, text: string][] {
  return conditions.filter(isActive).map(({ key, op, value, value2 }) => {
    const column = columns.find(column => column.key === key)
    const words = [op && operatorLabel(op)]
    if (takesValue(op)) words.push(value)
    if (op === 'between' && value2) words.push('–', value2)
    return [column ? pickLang(column.label, lang) : key, words.join(' ')]
  })
}
