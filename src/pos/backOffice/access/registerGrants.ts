import type { PosRegister, RegisterAccess } from '../../../foundation/backend/schema'

/** What an employee was granted on a register. The rights that need the audit log are missing without it. */
export type Grant = Omit<RegisterAccess, 'can_override_price' | 'can_open_drawer'> &
  Partial<Pick<RegisterAccess, 'can_override_price' | 'can_open_drawer'>>

export interface RegisterGrant {
  reg: PosRegister
  /** Null for a manager, who sells everywhere. */
  acc: Grant | null
}

interface RegisterUser {
  registers?: readonly PosRegister[]
  access?: readonly Grant[]
  /** Who works now. A register is granted to an employee, not to whoever bears the same name. */
  employeeId?: string | null
  /** Administrators and whoever approves for finance. */
  isManager?: boolean
}

/** The registers that somebody may sell on. */
export function registersForUser({
  registers = [],
  access = [],
  employeeId,
  isManager,
}: RegisterUser): RegisterGrant[] {
  const active = registers.filter(register => register.active !== false)
  if (isManager) return active.map(reg => ({ reg, acc: null }))
  const own = access.filter(grant => grant.active !== false && employeeId && grant.employee_id === employeeId)
  return active.flatMap(reg => {
    const acc = own.find(grant => grant.register_id === reg.id)
    return acc ? [{ reg, acc }] : []
  })
}

export interface CashierLimits {
  /** In percent; null without any cap. */
  maxDiscount: number | null
  canReturn: boolean
  canClose: boolean
  canPrice: boolean
  canDrawer: boolean
  requireCardRef: boolean
}

/** How far a cashier may go on a register. The server holds sales to the same (app.cashier_limits). */
export function cashierLimits(
  register: PosRegister | null,
  access: Grant | null,
  extraCap: number | string | null = null,
): CashierLimits {
  const caps = [register?.max_discount_pct, access?.discount_limit_pct, extraCap].flatMap(cap =>
    cap === null || cap === undefined || cap === '' ? [] : [Number(cap)],
  )
  return {
    maxDiscount: caps.length > 0 ? Math.min(...caps) : null,
    canReturn: register?.allow_returns !== false && access?.can_return !== false,
    canClose: access?.can_close !== false,
    canPrice: access?.can_override_price !== false,
    canDrawer: access?.can_open_drawer !== false,
    requireCardRef: register?.require_card_ref === true,
  }
}
