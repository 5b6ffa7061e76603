import { useMemo } from 'react'
import { useKeptTable } from '../foundation/backend/sharedTables'
import { createTableSource, type RecordTable, type TableSourceHandle } from '../foundation/backend/tableSource'
import { type OptionalTableSource, useTableExists } from '../foundation/backend/useOptionalTenantTable'

const kept = <Name extends RecordTable>(name: Name) => createTableSource(name, { requirePhase: `t:${name}` })

const shiftTables = {
  work_shifts: kept('work_shifts'),
  shift_assignments: kept('shift_assignments'),
  shift_rotations: kept('shift_rotations'),
  work_ramadan_periods: kept('work_ramadan_periods'),
  mobile_holidays: kept('mobile_holidays'),
  project_members: kept('project_members'),
  work_sites: kept('work_sites'),
  work_policies: kept('work_policies'),
  employee_offboardings: kept('employee_offboardings'),
}

type ShiftTable = keyof typeof shiftTables

const handles: { [Name in ShiftTable]: TableSourceHandle<Name> } = shiftTables

/**
 * A table that says who works when and where. Its rows are kept from one visit to the next, and all screens of attendance
 * see at once what one of them saved.
 */
export function useShiftTable<Name extends ShiftTable>(name: Name): OptionalTableSource<Name> {
  const exists = useTableExists(name)
  const source = useKeptTable(handles[name])
  return useMemo(() => ({ ...source, exists }), [source, exists])
}
