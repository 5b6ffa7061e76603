import { useShiftTable } from './shiftTables'

/** What overtime and lateness are paid by: policies with the newest first, shifts and holidays. */
export function useWorkPolicyTables() {
  const policies = useShiftTable('work_policies')
  const { rows: shifts } = useShiftTable('work_shifts')
  const { rows: holidays } = useShiftTable('mobile_holidays')
  return { policies, shifts, holidays, rows: policies.rows }
}
