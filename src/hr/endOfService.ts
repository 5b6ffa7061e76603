import { fromHalalas, toHalalas } from '../foundation/tax/invoiceMaths.ts'
import { addDays, diffDays, isIsoDate } from '../foundation/text/dates.ts'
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

/** Who began on 29 February has his anniversary on 1 March in other years. */
function anniversary(hireDate: string, years: number): string {
  const [year, month, day] = hireDate.split('-').map(Number)
  return new Date(Date.UTC(year + years, month - 1, day)).toISOString().slice(0, 10)
}

/** Years from one date to another: whole ones, and the days since the last anniversary as a part of 365. */
export function serviceYears(fromDate: string | null | undefined, toDate: string | null | undefined): number {
  if (!isIsoDate(fromDate) || !isIsoDate(toDate) || toDate < fromDate) return 0
  let whole = Number(toDate.slice(0, 4)) - Number(fromDate.slice(0, 4))
  if (anniversary(fromDate, whole) > toDate) whole--
  return whole + diffDays(anniversary(fromDate, whole), toDate) / 365
}

/** Years served by the end of the last day: whoever goes on the day before an anniversary has served that whole year. */
function servedYears(hireDate: string, lastDay: string): number {
  const years = serviceYears(hireDate, lastDay)
  const next = Math.floor(years) + 1
  return anniversary(hireDate, next) === addDays(1, new Date(lastDay)) ? next : years
}

/** The part of the award that the reason leaves. Of a resignation, two thirds need a fifth anniversary at work. */
function awardFactor(reason: LeavingReason, years: number, sawFifthAnniversary: boolean): number {
  switch (reason) {
    case 'resignation':
      return years < 2 ? 0 : years >= 10 ? 1 : sawFifthAnniversary ? 2 / 3 : 1 / 3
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
  const isKnown = isIsoDate(hireDate) && isIsoDate(endDate) && hireDate <= endDate
  const years = isKnown ? servedYears(hireDate, endDate) : 0
  const wage = num(given)
  const full = wage * (Math.min(years, 5) / 2 + Math.max(years - 5, 0))
  const factor = awardFactor(reason, years, isKnown && endDate >= anniversary(hireDate, 5))
  return {
    years,
    wage,
    fullAward: fromHalalas(toHalalas(full)),
    factor,
    award: fromHalalas(toHalalas(full * factor)),
  }
}
