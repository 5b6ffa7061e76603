import { expect, test } from 'vitest'
import { endOfServiceAward, type LeavingReason, serviceYears } from './endOfService'

test.each([
  ['the day before an anniversary', '2021-03-15', '2026-03-14', 4 + 364 / 365],
  ['an anniversary', '2021-03-15', '2026-03-15', 5],
  ['a first anniversary of 29 February', '2024-02-29', '2025-03-01', 1],
  ['the day before it', '2024-02-29', '2025-02-28', 365 / 365],
  ['a fourth anniversary of 29 February', '2024-02-29', '2028-02-29', 4],
  ['over a 29 February', '2023-03-01', '2024-02-28', 364 / 365],
  ['the first day', '2026-01-01', '2026-01-01', 0],
  ['left before he came', '2026-01-02', '2026-01-01', 0],
  ['no such day', '2025-02-29', '2026-03-01', 0],
  ['a day with its time', '2020-01-01T08:00', '2026-03-01', 0],
])('years of service on %s', (_, from, to, years) => {
  expect(serviceYears(from, to)).toBeCloseTo(years, 12)
})

test.each<[string, LeavingReason, number, number]>([
  ['2027-01-01', 'employer_termination', 45_000, 45_000],
  ['2027-01-01', 'contract_end', 45_000, 45_000],
  ['2027-01-01', 'force_majeure_resignation', 45_000, 45_000],
  ['2027-01-01', 'misconduct_termination', 45_000, 0],
  ['2027-01-01', 'resignation', 45_000, 30_000],
  ['2021-12-30', 'resignation', 9_972.6, 0],
  ['2021-12-31', 'resignation', 10_000, 3_333.33],
  ['2022-01-01', 'resignation', 10_000, 3_333.33],
  ['2024-12-30', 'resignation', 24_986.3, 8_328.77],
  ['2024-12-31', 'resignation', 25_000, 8_333.33],
  ['2025-01-01', 'resignation', 25_000, 16_666.67],
  ['2029-12-30', 'resignation', 74_945.21, 49_963.47],
  ['2029-12-31', 'resignation', 75_000, 75_000],
  ['2030-01-01', 'resignation', 75_000, 75_000],
])('somebody who leaves on %s by %s', (endDate, reason, fullAward, award) => {
  expect(endOfServiceAward({ wage: 10_000, hireDate: '2020-01-01', endDate, reason })).toMatchObject({
    fullAward,
    award,
  })
})

test('a reason that the law does not know has no award', () => {
  const reason = 'retirement' as LeavingReason
  expect(() => endOfServiceAward({ wage: 1, hireDate: '2020-01-01', endDate: '2026-01-01', reason })).toThrow(
    'unknown_reason',
  )
})
