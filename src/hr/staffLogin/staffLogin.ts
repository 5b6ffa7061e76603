/** What the page asks of the function that gives employees sign-ins of their own. */
export interface StaffLoginRequest {
  action: 'upsert' | 'disable'
  email: string
  /** Left out, the account keeps its password. */
  password?: string
  staff_id: string
  /** Left out, it stays what it is. */
  is_admin?: boolean
  /** A login that was disabled works again from now on, as by a new password. */
  opens?: boolean
  /** Grants and branches are taken from the employee's row. */
  permissions: { views: string[]; approvals: string[] }
}

export const MIN_PASSWORD_LENGTH = 10

export const isLoginEmail = (email: string): boolean => /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(email.trim())
