import type { Employee } from '../foundation/backend/schema'
import { num } from '../foundation/text/numbers'

type Allowances = Partial<Pick<Employee, 'housing_allowance' | 'transport_allowance' | 'other_allowance'>>

/** What an employee gets each month beside the basic salary. */
export const allowancesTotal = ({ housing_allowance, transport_allowance, other_allowance }: Allowances): number =>
  num(housing_allowance) + num(transport_allowance) + num(other_allowance)
