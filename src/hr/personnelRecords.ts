/** Whom such a record is about; it stays with him. */
export const EMPLOYEE_FIELD = {
  key: 'employee_id',
  nameKey: 'employee_name',
  label: { ar: 'الموظف', en: 'Employee' },
  type: 'employee',
  required: true,
  readOnlyOnEdit: true,
} as const

export const EMPLOYEE_COLUMN = { key: 'employee_name', label: EMPLOYEE_FIELD.label, strong: true } as const
