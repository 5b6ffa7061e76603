/*
 * Joins the employee list with the separate lists of a DeviceOverview into one row per employee,
 * and searches such rows by name or number. buildDeviceRows indexes each list by employee id
 * first, then derives state and canGrant from the lookups. The clock comes in as an argument, so
 * the result depends on the inputs alone.
 */
import type { Employee } from '../foundation/backend/schema'
import type { StatusTable } from '../foundation/records/statuses'
import { textSearch } from '../foundation/text/textSearch'
import type { DeviceOverview, StopReason } from './jsonColumns'

export type DeviceState = 'active' | 'pending' | 'none' | 'stopped'

export const DEVICE_STATES: StatusTable<DeviceState> = {
  active: { ar: 'مفعّل', en: 'Active', tone: 'good' },
  pending: { ar: 'بانتظار إدخال الكود', en: 'Waiting for code', tone: 'warn' },
  none: { ar: 'غير مفعّل', en: 'Not activated', tone: 'none' },
  stopped: { ar: 'الربط موقوف', en: 'Binding stopped', tone: 'risk' },
}

export const STOP_REASONS: Record<StopReason, { ar: string; en: string }> = {
  terminated: { ar: 'فصل', en: 'Dismissal' },
  resigned: { ar: 'استقالة', en: 'Resignation' },
  stopped_work: { ar: 'توقف عن العمل', en: 'Stopped working' },
  other: { ar: 'أخرى', en: 'Other' },
}

export interface EmployeeDeviceRow {
  id: string
  name: string
  code: string
  hasLogin: boolean
  state: DeviceState
  label: string
  via: 'hr' | 'self' | null
  activatedAt: string
  /** In force, or waiting for the second person. */
  stop: DeviceOverview['stops'][number] | undefined
  allowance: number
  used: number
  /** Every chance to bind a phone by himself is used. */
  canGrant: boolean
}

type Listed = Pick<Employee, 'id' | 'name' | 'employee_code' | 'code' | 'active'>

/** How the phone of each employee stands; of those who left, only where something is left to do. */
export function buildDeviceRows(
  employees: readonly Listed[],
  overview: DeviceOverview,
  now: number,
): EmployeeDeviceRow[] {
  // Should an employee occur twice in a list, the later row wins, since Map keeps the last value
  // for a key.
  const byEmployee = <Row extends { employee_id: string }>(rows: Row[]) =>
    new Map(rows.map(row => [row.employee_id, row]))
  const devices = byEmployee(overview.devices)
  // A code expiring exactly at now is already out, and so is one whose date can't be parsed,
  // because NaN > now is false.
  const codes = byEmployee(overview.pending.filter(({ expires_at }) => Date.parse(expires_at) > now))
  const quotas = byEmployee(overview.quota)
  const stops = byEmployee(overview.stops)
  const logins = new Set(overview.logins)

  return employees.flatMap(({ id, name, employee_code, code, active }) => {
    const [device, stop] = [devices.get(id), stops.get(id)]
    // Tests for false itself, so an employee whose active is null keeps his row. A login alone
    // doesn't keep the row of one who left.
    if (active === false && !device && !codes.has(id) && !stop) return []
    // A pending stop is still handed on in the row, but doesn't alter the state.
    const stopped = stop?.status === 'approved'
    // Without a quota row an employee has one unused chance: 0 >= 1 is false, so canGrant stays
    // false.
    const { allowance, used } = quotas.get(id) ?? { allowance: 1, used: 0 }
    const hasLogin = logins.has(id)
    // The order of the state tests matters: an approved stop hides a bound phone, and a bound
    // phone hides a waiting code.
    return {
      id,
      name,
      code: employee_code || code || '',
      hasLogin,
      stop,
      allowance,
      used,
      state: stopped ? 'stopped' : device ? 'active' : codes.has(id) ? 'pending' : 'none',
      label: device?.label ?? '',
      via: device?.via ?? null,
      activatedAt: device?.activated_at ?? '',
      canGrant: !stopped && hasLogin && used >= allowance,
    }
  })
}

/** Those whose name or number holds what is typed. */
export function namedLike<Row extends { name: string; code?: string }>(rows: Row[], query: string): Row[] {
  // A blank query gives back the same array, not a copy.
  if (!query.trim()) return rows
  const found = textSearch(rows.map(({ name, code = '' }) => `${name} ${code}`))
  // The search answers with positions, which lead back to the original row objects.
  return found(query, rows.length).map(at => rows[at])
}

/** What a browser says of its device, out of all that it says. */
export const agentName = (agent: string | null): string => /\(([^)]+)\)/.exec(agent ?? '')?.[1] ?? agent ?? ''
