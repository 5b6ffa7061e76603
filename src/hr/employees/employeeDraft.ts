import type { Employee, NewRow } from '../../foundation/backend/schema'
import { num, textOf } from '../../foundation/text/numbers'
import { type GivenPermissions, givenPermissions } from '../permissions/givenPermissions'

const NOTHING_TYPED = {
  name: '',
  employee_code: '',
  job_title: '',
  department: '',
  cost_center_id: '',
  salary: '',
  housing_allowance: '',
  transport_allowance: '',
  other_allowance: '',
  phone: '',
  login_email: '',
  kafala_start: '',
  kafala_end: '',
  iqama_number: '',
  iqama_expiry: '',
  passport_number: '',
  passport_expiry: '',
  work_permit_expiry: '',
  iban: '',
  bank_code: '',
  hire_date: '',
}

export type TypedField = keyof typeof NOTHING_TYPED

/** An employee as the form holds one. */
export interface EmployeeDraft extends Record<TypedField, string> {
  has_login: boolean
  active: boolean
  is_saudi: boolean
  permissions: GivenPermissions
  /** Only a new one: the stored PIN is never read. */
  login_pin: string
  /** Only a new one, or '' for none: portraits come later than their form. */
  photo?: string
}

export function draftOf(employee: Partial<Employee>): EmployeeDraft {
  const typed = { ...NOTHING_TYPED }
  // An amount of 0 counts as never entered.
  for (const field of Object.keys(typed) as TypedField[]) typed[field] = textOf(employee[field] || '')
  return {
    ...typed,
    has_login: employee.has_login !== false,
    active: employee.active !== false,
    is_saudi: employee.is_saudi === true,
    permissions: givenPermissions(employee.permissions),
    login_pin: '',
  }
}

export type EmployeeRecord = Omit<NewRow<'employees'>, 'id' | 'tenant_id' | 'created_at'>

/** What is stored of a draft. Who has no login keeps neither rights nor a PIN for one. */
export function recordOf(draft: EmployeeDraft, before?: Employee): EmployeeRecord {
  const { has_login, iban, hire_date, cost_center_id } = draft
  return {
    name: draft.name,
    employee_code: draft.employee_code.trim(),
    has_login,
    job_title: draft.job_title.trim(),
    department: draft.department.trim(),
    ...((cost_center_id || before?.cost_center_id) && { cost_center_id: cost_center_id || null }),
    permissions: has_login ? draft.permissions : { views: [], approvals: [] },
    ...(draft.photo !== undefined && { photo: draft.photo }),
    salary: num(draft.salary),
    housing_allowance: num(draft.housing_allowance),
    transport_allowance: num(draft.transport_allowance),
    other_allowance: num(draft.other_allowance),
    phone: draft.phone,
    login_email: has_login ? draft.login_email : '',
    ...(!has_login ? { login_pin: '' } : draft.login_pin && { login_pin: draft.login_pin }),
    active: draft.active,
    kafala_start: draft.kafala_start,
    kafala_end: draft.kafala_end,
    iqama_number: draft.iqama_number,
    iqama_expiry: draft.iqama_expiry,
    passport_number: draft.passport_number,
    passport_expiry: draft.passport_expiry,
    work_permit_expiry: draft.work_permit_expiry,
    // A bank code says nothing without an account.
    ...((iban.trim() || before?.iban) && {
      iban: iban.replace(/\s/g, '').toUpperCase() || null,
      bank_code: draft.bank_code.trim().toUpperCase() || null,
    }),
    ...((hire_date || before?.hire_date) && { hire_date: hire_date || null }),
    ...((draft.is_saudi || typeof before?.is_saudi === 'boolean') && { is_saudi: draft.is_saudi }),
  }
}

/** What the form changed of an employee. The rest may have moved on meanwhile, and isn't to be put back. */
export function employeeChanges(before: Employee, record: EmployeeRecord): Partial<Employee> {
  const stored: object = { ...before, permissions: givenPermissions(before.permissions) }
  const held = (value: unknown) => (value instanceof Object ? JSON.stringify(givenPermissions(value)) : textOf(value))
  return Object.fromEntries(
    Object.entries(record).filter(
      ([column, value]) => column === 'photo' || held(value) !== held(Reflect.get(stored, column)),
    ),
  )
}
