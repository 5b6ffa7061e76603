import { fromHalalas, toHalalas } from '../foundation/tax/invoiceMaths.ts'
import { diffDays, isIsoDate } from '../foundation/text/dates.ts'
import { num } from '../foundation/text/numbers.ts'

/** Why somebody leaves, as far as the award goes by it. */
export const EOSB_REASONS = [
  'employer_termination',
  'contract_end',
  'resignation',
  'force_majeure_resignation',
  'misconduct_termination',
] as const
export type LeavingReason = (typeof EOSB_REASONS)[number]

/** Years from one date to another: whole ones, and the days since the last anniversary as a part of 365. */
export function serviceYears(fromDate: string | null | undefined, toDate: string | null | undefined): number {
  if (!isIsoDate(fromDate) || !isIsoDate(toDate) || toDate < fromDate) return 0
  const [year, month, day] = fromDate.split('-').map(Number)
  // Who began on 29 February has his anniversary on 1 March in other years.
  const anniversary = (years: number) => new Date(Date.UTC(year + years, month - 1, day))
  let whole = Number(toDate.slice(0, 4)) - year
  if (anniversary(whole) > new Date(toDate)) whole--
  return whole + diffDays(anniversary(whole), toDate) / 365
}

/** The part of the award that the reason leaves. */
function awardFactor(reason: LeavingReason, years: number): number {
  switch (reason) {
    case 'resignation':
      return years < 2 ? 0 : years < 5 ? 1 / 3 : years < 10 ? 2 / 3 : 1
    case 'misconduct_termination':
      return 0
    case 'employer_termination':
    case 'contract_end':
    case 'force_majeure_resignation':
      return 1
    default:
      throw new Error('unknown_reason')
  }
}

/** The award at the end of service: half a month's wage for each of the first five years, a whole one for each later. */
export function endOfServiceAward({
  wage: given,
  hireDate,
  endDate,
  reason = 'employer_termination',
}: {
  wage: number | null | undefined
  hireDate: string | null | undefined
  endDate: string | null | undefined
  reason?: LeavingReason
}): { years: number; wage: number; fullAward: number; factor: number; award: number } {
  const years = serviceYears(hireDate, endDate)
  const wage = num(given)
  const full = wage * (Math.min(years, 5) / 2 + Math.max(years - 5, 0))
  const factor = awardFactor(reason, years)
  return {
    years,
    wage,
    fullAward: fromHalalas(toHalalas(full)),
    factor,
    award: fromHalalas(toHalalas(full * factor)),
  }
}
