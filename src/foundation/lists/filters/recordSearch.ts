import { num, textOf } from '../../text/numbers'
import { plain } from '../../text/textSearch'

export interface SearchFields {
  partyKey?: string
  totalKey?: string
  textKeys?: string[]
}

/** What a search looks at in a record, prepared once for all keystrokes. */
export interface SearchText {
  text: string
  total: number
}

export function searchText(row: object, fields: SearchFields = {}): SearchText {
  const { partyKey = 'customer_name', totalKey = 'total', textKeys = [] } = fields
  const texts = ['number', partyKey, ...textKeys].map(key => textOf(Reflect.get(row, key)))
  // No query holds a line break, so none is found across two fields.
  return { text: plain(texts.join('\n')), total: num(Reflect.get(row, totalKey)) }
}

/** Tells which records a query finds: by their texts or, when it is a number, by their total. */
export function searchTest(query: string): ({ text, total }: SearchText) => boolean {
  const wanted = plain(query.trim())
  const digits = wanted.replace(/[,\s]/g, '')
  const isAmount = /^[\d.]+$/.test(digits)
  return ({ text, total }) => text.includes(wanted) || (isAmount && total.toFixed(2).includes(digits))
}

/** @spare */
export const matchesSearch = (row: object, query: string, fields?: SearchFields): boolean =>
  searchTest(query)(searchText(row, fields))
