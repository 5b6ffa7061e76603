import { nameKey } from '../text/names'
import { textOf } from '../text/numbers'

/** A customer or a supplier, as the newest document calls him. */
interface Party {
  /** Empty for somebody in no register. */
  id: string
  name: string
  /** Tells him from another one of the name. */
  code: string
}

const idOf = (row: object, partyKey: string) => textOf(Reflect.get(row, partyKey.replace(/_name$/, '_id')))
const nameOf = (row: object, partyKey: string) => textOf(Reflect.get(row, partyKey))

/** Whose account a document is in, by the rule of the server (app.account_of). `partyKey` is the column of the name. */
export const accountOf = (row: object, partyKey: string): string =>
  idOf(row, partyKey) || ` ${nameKey(nameOf(row, partyKey))}`

/** The accounts that are asked for by an id, or by a name that any of their documents bears. */
export const accountsAsked = (rows: readonly object[], partyKey: string, asked: string): Set<string> =>
  new Set(
    rows
      .filter(row => idOf(row, partyKey) === asked || nameOf(row, partyKey) === asked)
      .map(row => accountOf(row, partyKey)),
  )

/** Who the documents concern, by account. */
export function partiesOf(rows: readonly object[], partyKey: string): Map<string, Party> {
  const newest = new Map<string, { row: object; written: string }>()
  for (const row of rows) {
    const account = accountOf(row, partyKey)
    const written = `${textOf(Reflect.get(row, 'date'))} ${textOf(Reflect.get(row, 'created_at'))}`
    const other = newest.get(account)
    if (!other || written > other.written) newest.set(account, { row, written })
  }
  return new Map(
    [...newest].map(([account, { row }]) => {
      const code = textOf(Reflect.get(row, partyKey.replace(/_name$/, '_code'))) || textOf(Reflect.get(row, 'number'))
      return [account, { id: idOf(row, partyKey), name: nameOf(row, partyKey), code }]
    }),
  )
}
