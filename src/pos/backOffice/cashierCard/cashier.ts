import type { Branch, Employee, PosRegister, RegisterAccess } from '../../../foundation/backend/schema'
import { CASHIER_ROLES } from '../access/cashierRoles'
import { employeeName } from '../access/employeeName'

/** An employee of the register, or as much as a grant tells of one who is gone. */
export type CardEmployee = Partial<Employee> & Pick<Employee, 'id'>

export interface CashierSources {
  employee: CardEmployee
  grants: RegisterAccess[]
  registers: PosRegister[]
  branches: Branch[]
}

/** All that a cashier's card tells, on the screen and on paper. Grants that were turned off are on it too. */
export function cashierOf({ employee, grants, registers, branches }: CashierSources) {
  const registerOf = new Map(registers.map(register => [register.id, register]))
  return {
    employee,
    name: employeeName(employee),
    branch: branches.find(({ id }) => id === employee.branch_id)?.name ?? '',
    /** Where he signs in; empty until he can. */
    login: (employee.has_login === true && employee.login_email) || '',
    grants: grants
      .filter(({ employee_id }) => employee_id === employee.id)
      .map(grant => ({
        ...grant,
        code: registerOf.get(grant.register_id)?.code ?? '—',
        register: registerOf.get(grant.register_id)?.name ?? '',
        role: CASHIER_ROLES[grant.role === 'supervisor' ? 'supervisor' : 'cashier'],
      })),
  }
}
export type Cashier = ReturnType<typeof cashierOf>
