import { tellSaved } from '../foundation/kit/notices/toasts'
import { type CrudRowAction, EDIT_ACTION } from '../foundation/lists/crud/CrudRowActions'
import type { StatusTable } from '../foundation/records/statuses'
import type { Bilingual, Lang } from '../foundation/text/language'
import { apart } from '../foundation/text/ltr'
import { formatClock12h } from './zoneMath'

// What the registers of shifts, policies and sites have in common.

export const SQL_SHIFTS = '20261016500000_attendance_shifts.sql'
export const SQL_SCOPES = '20261030500000_shift_scopes_rotations.sql'
export const SQL_SEASONS = '20261028100000_work_policy.sql'
export const SQL_POLICIES = '20261030100000_work_policy_v2.sql'

interface Switched {
  id: string
  active: boolean
}

/** A record is changed, or switched off and on again. */
export const registerActions = <Row extends Switched>(
  updateRow: (id: string, change: { active: boolean }) => Promise<boolean>,
  nameOf: (row: Row) => string,
): CrudRowAction<Row>[] => [
  EDIT_ACTION,
  {
    key: 'toggle',
    label: { ar: 'تفعيل/إيقاف', en: 'Toggle' },
    onClick: async row => {
      if (await updateRow(row.id, { active: !row.active })) tellSaved(nameOf(row))
    },
  },
]

/** Policies and seasons are feminine in Arabic. */
export const IN_FORCE: StatusTable<'on' | 'off'> = {
  on: { ar: 'فعّالة', en: 'Active', tone: 'good' },
  off: { ar: 'موقوفة', en: 'Off', tone: 'none' },
}

/** From when to when, in the order in which the page is read. */
export const hoursText = (from: string | null, to: string | null, lang: Lang): string =>
  [from, to].map(time => apart(formatClock12h(time, lang, '…'))).join(' – ')

/** A shift by its name and its hours. */
export const shiftChoice = (shift: { name: string; start_time: string | null; end_time: string | null }, lang: Lang) =>
  `${apart(shift.name)} (${hoursText(shift.start_time, shift.end_time, lang)})`

/** Minutes and days are counted whole; none counts as 0. */
export const isWholeNumber = (entered: unknown): boolean => Number.isInteger(Number(entered)) && Number(entered) >= 0

export const NOT_MINUTES: Bilingual = {
  ar: 'اكتب الدقائق رقمًا صحيحًا، صفرًا أو أكثر',
  en: 'Minutes are a whole number, 0 or more',
}

/** The departments that employees name, to choose from. */
export const departmentsOf = (employees: readonly { department: string | null }[]): string[] =>
  [...new Set(employees.flatMap(({ department }) => department || []))].sort()
