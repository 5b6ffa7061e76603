import type { Figure } from '../../foundation/backend/jsonColumns'
import type { HrRequest, NewRow } from '../../foundation/backend/schema'
import {
  initialFields,
  isRequestKind,
  REQUEST_KINDS_BY_DEPARTMENT,
  type RequestDepartment,
  type RequestKindKey,
  requestKind,
  requestKindKeys,
} from '../../foundation/collaboration/requestKinds'
import type { LineValues } from '../../foundation/lists/crud/crudSpec'
import { todayISO } from '../../foundation/text/dates'
import type { Translate } from '../../foundation/text/language'
import { OWNER_NAME } from '../../foundation/text/names'
import { num, roundCents, textOf } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { type Items, itemFinder } from '../../inventory/itemSearch'
import { hrRequestDetails } from '../../requests/hrRequestDetails'

/** Something that is asked for in words. */
interface WantedLine {
  id: string
  description: string
  qty: Figure
  unit_price: Figure
}

export const newWantedLine = (): WantedLine => ({ id: uid(), description: '', qty: 1, unit_price: '' })

export interface RequestDraft {
  department: RequestDepartment
  type: RequestKindKey
  amount: string
  date_from: string
  date_to: string
  details: string
  /** Of items in stock, to buy, and in words: each kind of request has its own, so that a change of mind loses none. */
  materials: LineValues[]
  purchases: WantedLine[]
  supplies: WantedLine[]
  /** What else a kind asks for. */
  fields: Record<string, string>
}

export function newRequestDraft(forced?: RequestDepartment, wanted?: string | null): RequestDraft {
  const known = isRequestKind(wanted) ? wanted : null
  const department = forced ?? (known ? requestKind(known).department : 'hr')
  const today = todayISO()
  return {
    department,
    type: known ?? REQUEST_KINDS_BY_DEPARTMENT[department][0],
    amount: '',
    date_from: today,
    date_to: today,
    details: '',
    materials: [{ item_code: '', qty: '1' }],
    purchases: [newWantedLine()],
    supplies: [newWantedLine()],
    fields: Object.assign({}, ...requestKindKeys.map(kind => initialFields(kind, today))),
  }
}

function itemsOf(draft: RequestDraft, inventory: Items): NonNullable<HrRequest['items']> {
  const { lines } = requestKind(draft.type)
  if (lines === 'stock') {
    const stock = itemFinder(inventory)
    return draft.materials
      .map(({ item_code, qty }) => ({ item_code: textOf(item_code), qty: num(qty) }))
      .filter(({ item_code, qty }) => item_code && qty > 0)
      .map(line => ({ ...line, item_name: stock.byCode(line.item_code)?.name ?? line.item_code }))
  }
  const isPurchase = lines === 'purchases'
  const wanted = isPurchase ? draft.purchases : lines ? draft.supplies : []
  return wanted
    .map(({ description, qty, unit_price }) => ({
      description: description.trim(),
      qty: num(qty),
      ...(isPurchase && { est_price: num(unit_price) }),
    }))
    .filter(({ description, qty }) => description && qty > 0)
}

interface Filing {
  status: 'draft' | 'pending_dept'
  requester: { id: string; name: string; job_title?: string | null } | null
  /** Whom it is for, unless for the requester. */
  employee?: { id: string; name: string }
  inventory: Items
  /** Whether the database has the columns of the hub. */
  withMeta: boolean
}

/** A departmental request as it is stored. Lines that say nothing are left out. */
export function requestRecord(
  draft: RequestDraft,
  { status, requester, employee, inventory, withMeta }: Filing,
  t: Translate,
): NewRow<'hr_requests'> {
  const { department, type } = draft
  // Lists and messages name who asks, and show these words.
  const note = [employee?.name, draft.details.trim()].filter(Boolean).join(' · ')
  const { details, meta } = hrRequestDetails(type, draft.fields, t, note)
  const items = itemsOf(draft, inventory)
  const concerned = employee ?? requester
  const isLeave = type === 'leave'
  return {
    department,
    type,
    status,
    details,
    items,
    requested_by_name: requester?.name ?? OWNER_NAME,
    requested_by_role: requester?.job_title ?? '',
    employee_id: concerned?.id ?? null,
    employee_name: concerned?.name ?? OWNER_NAME,
    amount:
      type === 'advance'
        ? num(draft.amount)
        : roundCents(items.reduce((sum, { qty, est_price }) => sum + num(qty) * num(est_price), 0)),
    date_from: isLeave ? draft.date_from || null : null,
    date_to: isLeave ? draft.date_to || null : null,
    ...(withMeta && Object.keys(meta).length > 0 && { meta }),
  }
}
