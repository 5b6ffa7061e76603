import { useOthersRows } from '../../foundation/backend/formWork'
import type { ViolationRecord } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { useFigures } from '../../foundation/backend/useFigures'

/** Which violations a list shows; null for all. */
export interface ViolationsQuestion {
  p_employee: string | null
  p_statuses: ViolationRecord['status'][] | null
  /** Leaves out warnings, of which payroll deducts nothing. */
  p_deducted?: boolean
  p_sort?: string
  p_dir?: string
}

export const PAGE_SIZE = 50

/** The recorded violations, which pile up with the years. */
export const violationPages = pagesOf('violations_page', (question: ViolationsQuestion) => question)

const NOTHING: never[] = []

/** All that others recorded of one employee; null until it is known. */
export function useViolationsOf(employeeId: string): readonly ViolationRecord[] | null {
  const { figures, failed } = useFigures('employee_violations', employeeId ? { p_employee: employeeId } : null)
  const others = useOthersRows<ViolationRecord>(figures ?? NOTHING)
  // The server measures a penalty by them anyway.
  return figures || failed ? others : null
}
