import { useMemo } from 'react'
import { useKeptTable, useSharedTable } from '../foundation/backend/sharedTables'
import { createTableSource, type RecordTable, type TableSourceHandle } from '../foundation/backend/tableSource'
import { useTableExists } from '../foundation/backend/useOptionalTenantTable'
import { shiftsInForce } from './shiftInForce'

const keptTable = <Name extends RecordTable>(name: Name) => ({
  name,
  source: createTableSource(name, { requirePhase: `t:${name}` }),
})
const SHIFTS = keptTable('work_shifts')
const ASSIGNMENTS = keptTable('shift_assignments')
const ROTATIONS = keptTable('shift_rotations')
const PERIODS = keptTable('work_ramadan_periods')
const HOLIDAYS = keptTable('mobile_holidays')
const MEMBERS = keptTable('project_members')
const SITES = keptTable('work_sites')

function useRows<Name extends RecordTable>({ name, source }: { name: Name; source: TableSourceHandle<Name> }) {
  const exists = useTableExists(name)
  const { rows, loading } = useKeptTable(source)
  return { rows, loading: exists !== false && loading && rows.length === 0 }
}

/** Who works which shift on which day, and all that it follows from. The tables are kept from one visit to the next. */
export function useShiftsInForce() {
  const exists = useTableExists('work_shifts')
  const { rows: employees, loading } = useSharedTable('employees')
  const shifts = useRows(SHIFTS)
  const assignments = useRows(ASSIGNMENTS)
  const rotations = useRows(ROTATIONS)
  const periods = useRows(PERIODS)
  const holidays = useRows(HOLIDAYS)
  const members = useRows(MEMBERS)
  const sites = useRows(SITES)
  const waits = [shifts, assignments, rotations, periods, holidays, members, sites].some(table => table.loading)

  const known = useMemo(() => {
    const context = { employees, rotations: rotations.rows, members: members.rows, sites: sites.rows }
    return {
      employees,
      active: employees.filter(({ active }) => active !== false),
      shifts: shifts.rows,
      holidays: holidays.rows,
      sites: sites.rows,
      shiftOn: shiftsInForce(assignments.rows, shifts.rows, periods.rows, context),
    }
  }, [employees, shifts.rows, assignments.rows, rotations.rows, periods.rows, holidays.rows, members.rows, sites.rows])
  return {
    ...known,
    /** False where the database lacks shifts, null until that is known. */
    exists,
    /** Until then nobody's shift is sure. */
    loading: (loading && employees.length === 0) || waits,
  }
}

export type ShiftsInForce = ReturnType<typeof useShiftsInForce>
export type ShiftOn = ShiftsInForce['shiftOn']
