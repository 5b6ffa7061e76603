import { useMemo, useState } from 'react'
import type { PosShift } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { recall, remember } from '../../foundation/remember'
import { cashierLimits, registersForUser } from '../backOffice/access/registerGrants'

/** What the till is called of a company without registers. */
export const ONLY_TILL = 'Main'

interface RegisterUser {
  tenant: string
  user: string
  employeeId: string | null
  isManager: boolean
  /** In percent, beside what the register and its grants allow. */
  maxDiscount: number | string | null
  /** What is being sold in. */
  shift: PosShift | undefined
}

/** How long a cashier who began without a register goes on without its limits (app.cashier_limits). */
const FREE_MS = 24 * 3_600_000

/** On which register somebody sells: the only one they may sell on, or the one that they chose on this browser. */
export function useRegister({ tenant, user, employeeId, isManager, maxDiscount, shift }: RegisterUser) {
  const key = `navo_pos_reg_${tenant || 'x'}_${user}`
  const registers = useOptionalTenantTable('pos_registers', { orderBy: 'code', ascending: true })
  const access = useOptionalTenantTable('pos_register_access')
  const [chosenId, setChosenId] = useState(() => recall(key))

  const grants = useMemo(
    () => registersForUser({ registers: registers.rows, access: access.rows, employeeId, isManager }),
    [registers.rows, access.rows, employeeId, isManager],
  )
  const chosen = grants.find(({ reg }) => reg.id === chosenId) ?? (grants.length === 1 ? grants[0] : null)
  // Whatever is set up meanwhile, a shift goes on at its register, or without one: nobody loses the cart over it.
  const kept = shift && {
    reg: registers.rows.find(({ id }) => id === shift.register_id),
    acc: grants.find(({ reg }) => reg.id === shift.register_id)?.acc,
  }
  const { reg: register = null, acc = null } = kept ?? chosen ?? {}
  const isOverdue =
    shift !== undefined &&
    !shift.register_id &&
    !isManager &&
    registers.rows.some(({ active, created_at }) => active && Date.parse(created_at) < Date.now() - FREE_MS)
  const sources = [registers, access].filter(({ exists }) => exists !== false)
  const isKnown = sources.every(({ exists, loading, connected }) => exists && connected && !loading)
  // Whatever is read again later, nobody loses the cart over it.
  const [isReady, setReady] = useState(isKnown)
  if (isKnown && !isReady) setReady(true)

  return {
    /** Whether it is known which registers there are. */
    isReady,
    /** Given when they couldn't be read. */
    retry: sources.some(({ connected }) => !connected) ? () => sources.forEach(one => void one.refresh()) : null,
    areUsed: registers.rows.some(({ active }) => active !== false),
    grants,
    register,
    limits: isOverdue
      ? { ...cashierLimits(null, null, 0), canPrice: false }
      : cashierLimits(register, acc, maxDiscount),
    /** He had a day to close the shift that he began before there were registers. Until he does, he gives no discount. */
    isOverdue,
    choose(id: string | null) {
      remember(key, id)
      setChosenId(id)
    },
  }
}
