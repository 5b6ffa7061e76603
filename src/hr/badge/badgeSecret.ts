import type { EmployeeBadge } from '../../foundation/backend/schema'
import { secretText } from '../../foundation/text/secretText'

/**
 * A barcode holds two digits in the room of one letter. With letters its bars are too fine for a card printer of 300 dots
 * an inch, and 24 of these digits are as hard to guess as 14 letters and digits.
 */
const CHARACTERS = '23456789'

/** Tells a reader that a code is a card's secret. */
export const BADGE_PREFIX = 'NVB1:'

export const newBadgeSecret = (): string => secretText(CHARACTERS, 24)

export const badgeQrValue = (secret: string | null): string | null => (secret ? BADGE_PREFIX + secret : null)

/** An employee's valid card, if there is one, and how many were issued. The newest come first. */
export function badgeState(badges: readonly EmployeeBadge[], employeeId: string) {
  const own = badges.filter(({ employee_id }) => employee_id === employeeId)
  const valid = own.find(({ revoked_at }) => !revoked_at)
  return { active: valid ? { version: valid.version, issuedAt: valid.issued_at } : null, issuedCount: own.length }
}
