import {
  isRequestKind,
  REQUEST_KINDS,
  type RequestField,
  type RequestKindKey,
  requestKind,
  requestKindKeys,
} from '../../../src/foundation/collaboration/requestKinds.ts'
import { fromHalalas, toHalalas } from '../../../src/foundation/tax/invoiceMaths.ts'
import { isIsoDate } from '../../../src/foundation/text/dates.ts'
import { REQUEST_DETAIL_TEXTS } from '../../../src/foundation/text/dictionaries/requestDetails.ts'
import { roundCents } from '../../../src/foundation/text/numbers.ts'
import { hrRequestDetails } from '../../../src/requests/hrRequestDetails.ts'
import { Refusal } from '../_shared/serveUsers.ts'
import { type Action, ask, type Params, procedure } from './calls.ts'

const LONGEST_NOTE = 500
const LONGEST_TEXT = 120
const MOST_LINES = 100
const MOST = 10_000_000

/** Whom a kind is for. */
const scopeOf = (kind: RequestKindKey) => (requestKind(kind).departmental ? 'department' : 'general')

export const requestActions: Record<string, Action> = {
  async req_types(_, { employee }) {
    const department = employee.department?.trim() || null
    const items = requestKindKeys.map(type => ({ type, scope: scopeOf(type) }))
    return { items: items.filter(({ scope }) => department || scope === 'general'), department }
  },
  my_reqs: procedure('mobile_my_reqs'),
  inventory: procedure('mobile_inventory'),
  async submit(device, { employee }, { id, type, f }) {
    if (!isRequestKind(type) || (scopeOf(type) === 'department' && !employee.department?.trim())) {
      throw new Refusal('not_allowed')
    }
    const request = readRequest(type, f instanceof Object ? { ...f } : {})
    return ask('mobile_submit', { p_device: device, p_request: { ...request, id } })
  },
}

/** A request as the web files it too, or the refusal of what is missing. */
function readRequest(type: RequestKindKey, sent: Params): object {
  const { mustSayWhy, fields = [] } = requestKind(type)
  const note = textOf(sent.note, LONGEST_NOTE)
  const said = Object.fromEntries(
    fields.map(field => [field.key, fieldOf(field, sent[field.onPhone?.key ?? field.key])]),
  )
  if ((mustSayWhy || said.leave_kind === 'emergency') && note.length < 3) throw new Refusal('reason_required')
  // He reads it back in the words that he chose: what the web calls normal is another priority on phones.
  const chosenFrom = new Map(fields.flatMap(phoneWords))
  const items = linesOf(type, sent.lines)
  const amount =
    type === 'advance'
      ? amountOf(sent.amount)
      : fromHalalas(items.reduce((sum, { qty, est_price = 0 }) => sum + toHalalas(qty * est_price), 0))
  return {
    type,
    name: calledFully(type, said),
    items,
    amount,
    ...hrRequestDetails(type, said, key => chosenFrom.get(key) ?? REQUEST_DETAIL_TEXTS[key][0], note),
    ...(type === 'leave' && periodOf(sent)),
  }
}

/** What supervisors read of it: its kind, and which leave or how urgent a repair. */
function calledFully(type: RequestKindKey, said: Record<string, string>): string {
  const chosen = (requestKind(type).fields ?? []).map(({ key, onPhone }) => onPhone?.words?.[said[key]])
  return [REQUEST_KINDS[type].name, ...chosen].filter(Boolean).join(' · ')
}

/** What phones call the choices of a field, by the captions of the web. */
const phoneWords = ({ choices, onPhone }: RequestField) =>
  Object.entries(choices?.words ?? {}).flatMap(([value, caption]) => {
    const word = onPhone?.words?.[value]
    return word ? [[caption, word] as const] : []
  })

function fieldOf({ is, choices, demanded }: RequestField, sent: unknown): string {
  if (choices) return typeof sent === 'string' && Object.hasOwn(choices.words, sent) ? sent : choices.initial
  if (is === 'date') return sent || demanded ? dateOf(sent) : ''
  const text = textOf(sent, LONGEST_TEXT)
  if (demanded && !text) throw new Refusal(demanded)
  return text
}

function textOf(value: unknown, longest: number): string {
  const text = typeof value === 'string' ? value.trim() : ''
  if (text.length > longest) throw new Refusal('too_long')
  return text
}

function dateOf(value: unknown): string {
  if (!isIsoDate(value)) throw new Refusal('bad_dates')
  return value
}

function periodOf(sent: Params): { date_from: string; date_to: string } {
  const [date_from, date_to] = [dateOf(sent.from), dateOf(sent.to)]
  if (date_from > date_to) throw new Refusal('bad_dates')
  return { date_from, date_to }
}

function amountOf(value: unknown): number {
  const amount = typeof value === 'number' ? roundCents(value) : 0
  if (!(amount > 0 && amount <= MOST)) throw new Refusal('bad_amount')
  return amount
}

interface Line {
  item_code?: string
  description?: string
  qty: number
  est_price?: number
}

function linesOf(type: RequestKindKey, sent: unknown): Line[] {
  const { lines } = requestKind(type)
  if (!lines) return []
  if (!Array.isArray(sent) || sent.length === 0) throw new Refusal('lines_required')
  if (sent.length > MOST_LINES) throw new Refusal('too_long')
  return sent.map((line: unknown): Line => {
    const { code, description, qty, est_price }: Params = { ...(line as Params | null) }
    if (typeof qty !== 'number' || !(qty > 0 && qty <= MOST)) throw new Refusal('bad_qty')
    const item_code = textOf(lines === 'stock' ? code : '', LONGEST_TEXT)
    // The stock knows its own items by name.
    if (item_code) return { item_code, qty }
    const text = textOf(description, LONGEST_TEXT)
    if (!text) throw new Refusal('bad_item')
    if (lines !== 'purchases') return { description: text, qty }
    if (typeof est_price !== 'number' || !(est_price >= 0 && est_price <= MOST)) throw new Refusal('bad_amount')
    return { description: text, qty, est_price }
  })
}
