/** What stands between a visitor and the workspace; the first that holds is shown alone. */
export type Gate =
  | 'checking'
  | 'new-password'
  | 'sign-in'
  /** The staff login was switched off: nothing but a way out. */
  | 'disabled'
  /** A shared login: who is standing there? */
  | 'pin'
  /** The employees couldn't be read, so nobody can tell whether a PIN is due. */
  | 'pin-unknown'
  | null

export interface GateFacts {
  /** Undefined while the stored session is being read. */
  signedIn: boolean | undefined
  passwordDue: boolean
  platformOwner: boolean
  adminUnlocked: boolean
  staffLogin: { loading: boolean; disabled?: boolean }
  /** Somebody is acting: a staff login's employee, or one who gave a PIN. Undefined while his record is on its way. */
  acting: boolean | undefined
  scoped: boolean | null
  employees: { loading: boolean; connected: boolean; count: number }
}

export function gateFor(facts: GateFacts): Gate {
  const { signedIn, staffLogin, employees } = facts
  if (signedIn === undefined) return 'checking'
  if (!signedIn) return 'sign-in'
  if (facts.passwordDue) return 'new-password'
  if (staffLogin.disabled) return 'disabled'
  if (facts.platformOwner || facts.adminUnlocked || facts.acting) return null
  if (staffLogin.loading || facts.acting === undefined) return 'checking'
  // Without separate companies no table is read, and only the account's password opens the door.
  if (facts.scoped === false || employees.count > 0) return 'pin'
  if (!employees.connected) return 'pin-unknown'
  return employees.loading ? 'checking' : null
}
