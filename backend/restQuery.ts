import type { Column } from './catalogue'
import { RestRefusal } from './restRefusal'

/** One statement in the making: what callers send is bound to it as values and never becomes SQL. */
export class Statement {
  readonly values: unknown[] = []

  constructor(
    /** What the columns belong to, for messages. */
    readonly source: string,
    readonly columns: Column[],
  ) {}

  bind(value: unknown, type: string): string {
    this.values.push(value)
    const place = `$${this.values.length}`
    if (Array.isArray(value)) return `${place}::text[]::${type}[]`
    // What is text at first is read as a moment anew for each row that it is compared with.
    return type.startsWith('timestamp') ? `${place}::${type}` : `${place}::text::${type}`
  }

  column(name: string): Column {
    const column = this.columns.find(known => known.name === name)
    if (!column) throw new RestRefusal(400, '42703', `column ${this.source}.${name} does not exist`)
    return column
  }
}

export const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`

const nameOf = (text: string) => /^"(.*)"$/.exec(text)?.[1] ?? text

/** Column names out of a list such as `id,"date"`. */
export const namesIn = (list: string) => list.split(',').map(name => nameOf(name.trim()))

/** The columns that the caller wants to see. */
export function selectSql(statement: Statement, list: string | null): string {
  if (list === null || list === '*') return 'target.*'
  return namesIn(list)
    .map(name => (name === '*' ? 'target.*' : `target.${quoted(statement.column(name).name)}`))
    .join(', ')
}

export function orderSql(statement: Statement, list: string | null): string {
  if (!list) return ''
  const parts = list.split(',').map(part => {
    const [, name, direction = 'asc', nulls] = /^(.+?)(?:\.(asc|desc))?(?:\.nulls(first|last))?$/.exec(part) ?? []
    if (!name) throw unreadable('order', part)
    return `target.${quoted(statement.column(nameOf(name)).name)} ${direction}${nulls ? ` nulls ${nulls}` : ''}`
  })
  return `order by ${parts.join(', ')}`
}

// Filters ------------------------------------------------------------------------------------------------------------

const COMPARISONS = new Map([
  ['eq', '='],
  ['neq', '<>'],
  ['gt', '>'],
  ['gte', '>='],
  ['lt', '<'],
  ['lte', '<='],
  ['like', 'like'],
  ['ilike', 'ilike'],
])
const STATES = ['null', 'true', 'false', 'unknown']
const DEEPEST = 10

/** All filters of an address, for a `where`. Empty when it has none. */
export function filterSql(statement: Statement, filters: [name: string, filter: string][]): string {
  const conditions = filters.map(([name, filter]) => {
    const group = /^(not\.)?(and|or)$/.exec(name)
    return group ? groupSql(statement, group[1], group[2], filter, 1) : columnSql(statement, name, filter)
  })
  return conditions.length ? `where ${conditions.join(' and ')}` : ''
}

/** `not.eq.5` and its like, for one column. */
function columnSql(statement: Statement, name: string, filter: string, inGroup = false): string {
  const [, not, operator, value] = /^(not\.)?(\w+)\.(.*)$/s.exec(filter) ?? []
  const { name: known, type } = statement.column(nameOf(name))
  const column = `target.${quoted(known)}`
  const condition = () => {
    const comparison = COMPARISONS.get(operator)
    const text = inGroup ? unquoted(value) : value
    if (comparison?.endsWith('like'))
      return `${column} ${comparison} ${statement.bind(text.replaceAll('*', '%'), 'text')}`
    if (comparison) return `${column} ${comparison} ${statement.bind(text, type)}`
    if (operator === 'is' && STATES.includes(value)) return `${column} is ${value}`
    const list = operator === 'in' && /^\((.*)\)$/s.exec(value)
    if (list) return `${column} = any(${statement.bind(list[1] ? splitList(list[1]).map(unquoted) : [], type)})`
    throw unreadable('filter', filter)
  }
  return not ? `not (${condition()})` : condition()
}

/** `(a.eq.1,and(b.gt.2,c.is.null))`: conditions joined by one word. */
function groupSql(statement: Statement, not: string | undefined, word: string, text: string, depth: number): string {
  const list = /^\((.+)\)$/s.exec(text)
  if (!list || depth > DEEPEST) throw unreadable('logic tree', text)
  const conditions = splitList(list[1]).map(part => {
    const group = /^(not\.)?(and|or)(\(.*\))$/s.exec(part)
    if (group) return groupSql(statement, group[1], group[2], group[3], depth + 1)
    const [, name, filter] = /^("[^"]+"|\w+)\.(.*)$/s.exec(part) ?? []
    if (!name) throw unreadable('logic tree', part)
    return columnSql(statement, name, filter, true)
  })
  return `${not ? 'not ' : ''}(${conditions.join(` ${word} `)})`
}

/** Splits at the commas that stand neither in quotes nor in brackets. */
function splitList(text: string): string[] {
  const parts = ['']
  let depth = 0
  for (const [token] of text.matchAll(/"(?:\\.|[^"\\])*"|./gsu)) {
    if (token === '(') depth++
    if (token === ')') depth--
    if (token === ',' && depth === 0) parts.push('')
    else parts[parts.length - 1] += token
  }
  return parts
}

function unquoted(text: string): string {
  return /^".*"$/s.test(text) ? text.slice(1, -1).replace(/\\(.)/gs, '$1') : text
}

function unreadable(what: string, text: string): RestRefusal {
  return new RestRefusal(400, 'PGRST100', `failed to parse ${what} (${text})`)
}
