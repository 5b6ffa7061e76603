import { CONSUMABLE_REQUEST_TYPES } from '../../../src/foundation/collaboration/hrRequests.ts'
import { fromHalalas, toHalalas } from '../../../src/foundation/tax/invoiceMaths.ts'
import { isIsoDate } from '../../../src/foundation/text/dates.ts'
import { REQUEST_DETAIL_TEXTS } from '../../../src/foundation/text/dictionaries/requestDetails.ts'
import { REQUEST_NAMES } from '../../../src/mobile/requests/requestNames.ts'
import { hrRequestDetails } from '../../../src/requests/hrRequestDetails.ts'
import { Refusal } from '../_shared/serveUsers.ts'
import { type Action, ask, type Params, procedure } from './calls.ts'

/** What everybody can ask for. */
const GENERAL = [
  ...['leave', 'advance', 'iqama_card', 'resignation', 'inquiry'],
  ...['stationery', 'pantry', 'cleaning', 'maintenance', 'vehicle'],
]
/** For whoever belongs to a department. */
const DEPARTMENTAL = ['material_request', 'purchase_request']

const LONGEST_NOTE = 500
const LONGEST_TEXT = 120
const MOST_LINES = 100
const MOST = 10_000_000

export const requestActions: Record<string, Action> = {
  async req_types(_, { employee }) {
    const department = employee.department?.trim() || null
    const items = [
      ...GENERAL.map(type => ({ type, scope: 'general' })),
      ...(department ? DEPARTMENTAL : []).map(type => ({ type, scope: 'department' })),
    ]
    return { items, department }
  },
  my_reqs: procedure('mobile_my_reqs'),
  inventory: procedure('mobile_inventory'),
  async submit(device, _, { id, type, f }) {
    const request = readRequest(type, f instanceof Object ? { ...f } : {})
    return ask('mobile_submit', { p_device: device, p_request: { ...request, id } })
  },
}

/** A request as the web files it too, or the refusal of what is missing. */
function readRequest(type: unknown, sent: Params): object {
  const name = Object.entries(REQUEST_NAMES).find(([kind]) => kind === type)?.[1]
  if (!name || typeof type !== 'string') throw new Refusal('not_allowed')

  const note = textOf(sent.note, LONGEST_NOTE)
  const fields = FIELDS[type]?.(sent) ?? {}
  const isLeave = type === 'leave'
  const mustSayWhy = type === 'resignation' || type === 'inquiry' || fields.leave_kind === 'emergency'
  if (mustSayWhy && note.length < 3) throw new Refusal('reason_required')
  const items = linesOf(type, sent.lines)
  const amount =
    type === 'advance'
      ? amountOf(sent.amount)
      : fromHalalas(items.reduce((sum, { qty, est_price = 0 }) => sum + toHalalas(qty * est_price), 0))
  return {
    ...{ type, name, items, amount },
    ...hrRequestDetails(type, fields, key => REQUEST_DETAIL_TEXTS[key][0], note),
    ...(isLeave && periodOf(sent)),
  }
}

/** What else a kind asks for, by the names that the web gives it. */
const FIELDS: Record<string, (sent: Params) => Record<string, string>> = {
  leave: ({ kind }) => ({ leave_kind: kind === 'emergency' ? 'emergency' : 'annual' }),
  iqama_card: ({ iqama_no, iqama_expiry }) => ({
    iqama_no: textOf(iqama_no, LONGEST_TEXT),
    iqama_expiry: iqama_expiry ? dateOf(iqama_expiry) : '',
  }),
  maintenance(sent) {
    const location = textOf(sent.location, LONGEST_TEXT)
    if (!location) throw new Refusal('location_required')
    return { location, priority: sent.priority === 'low' || sent.priority === 'urgent' ? sent.priority : 'normal' }
  },
  vehicle(sent) {
    const [from, to] = [textOf(sent.from, LONGEST_TEXT), textOf(sent.to, LONGEST_TEXT)]
    if (!from || !to) throw new Refusal('route_required')
    return { from, to, trip_date: dateOf(sent.trip_date), purpose: textOf(sent.purpose, LONGEST_TEXT) }
  },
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
  const amount = typeof value === 'number' ? Math.round(value * 100) / 100 : 0
  if (!(amount > 0 && amount <= MOST)) throw new Refusal('bad_amount')
  return amount
}

interface Line {
  item_code?: string
  description?: string
  qty: number
  est_price?: number
}

function linesOf(type: string, sent: unknown): Line[] {
  const fromStock = type === 'material_request'
  const toBuy = type === 'purchase_request'
  if (!fromStock && !toBuy && !CONSUMABLE_REQUEST_TYPES.some(kind => kind === type)) return []
  if (!Array.isArray(sent) || sent.length === 0) throw new Refusal('lines_required')
  if (sent.length > MOST_LINES) throw new Refusal('too_long')
  return sent.map((line: unknown): Line => {
    const { code, description, qty, est_price }: Params = { ...(line as Params | null) }
    if (typeof qty !== 'number' || !(qty > 0 && qty <= MOST)) throw new Refusal('bad_qty')
    const item_code = textOf(fromStock ? code : '', LONGEST_TEXT)
    // The stock knows its own items by name.
    if (item_code) return { item_code, qty }
    const text = textOf(description, LONGEST_TEXT)
    if (!text) throw new Refusal('bad_item')
    if (!toBuy) return { description: text, qty }
    if (typeof est_price !== 'number' || !(est_price >= 0 && est_price <= MOST)) throw new Refusal('bad_amount')
    return { description: text, qty, est_price }
  })
}
