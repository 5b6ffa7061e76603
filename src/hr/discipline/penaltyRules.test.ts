/*
 * Tests the limits on penalties, the model schedule, the wording of penalties, their grouping for
 * approval and who may decide them. Nearly all of the violations start from one baseline, a fine
 * of exactly one day's wage for Sara, and each case changes just what it is about. Dates are
 * written out, and cases without a `today` leave expiry unchecked.
 */
import { expect, test } from 'vitest'
import type { DisciplineSettings, ViolationRecord } from '../../foundation/backend/schema'
import { ltr } from '../../foundation/text/ltr'
import { MODEL_VIOLATION_SCHEDULE } from './modelSchedule'
import { type PenaltyStep, penaltyChecks, penaltyLabel } from './penaltyRules'
import { scheduleItemIssue } from './scheduleItem'
import { canDecideViolation, groupApprovable, groupPendingPenalties, type Viewer } from './violationRecords'

/**
 * The amount equals the daily wage of 100, right at the limit above which a hearing is needed, so
 * the baseline raises nothing. Expected results below rest on these figures. `more` is spread last
 * and wins.
 */
const record = (more: Partial<ViolationRecord> = {}) =>
  ({
    ...{ id: 'one', employee_id: 'sara', employee_name: 'Sara', code: 'A03', title: 'Late', category: 'attendance' },
    ...{
      occurred_on: '2026-03-10',
      penalty_kind: 'days',
      amount: 100,
      daily_wage: 100,
      tier: 'fine',
      status: 'pending',
    },
    ...more,
  }) as ViolationRecord

interface Case {
  violation?: Partial<ViolationRecord>
  /**
   * Each starts from the baseline too, so it is Sara's, of March 2026 and 100 unless it says
   * otherwise.
   */
  others?: Partial<ViolationRecord>[]
  settings?: Partial<DisciplineSettings>
  today?: string
  /**
   * Left out, it means that none is expected. The order counts as well: violation cap, month cap,
   * changed amount.
   */
  warnings?: string[]
  blockers?: string[]
}
/**
 * Any note that isn't blank counts as a hearing.
 */
const heard = { investigation_note: 'Heard' }

test.each<[string, Case]>([
  ['a day’s wage', {}],
  ['a halala more needs a hearing', { violation: { amount: 100.01 }, blockers: ['needs_investigation'] }],
  ['which was held', { violation: { amount: 200, ...heard } }],
  ['five days of wage', { violation: { amount: 500, ...heard } }],
  [
    'a halala more than the law allows',
    { violation: { amount: 500.01, ...heard }, warnings: ['over_violation_cap', 'over_month_cap'] },
  ],
  [
    'the month’s penalties count together, whether they wait or are paid',
    {
      others: [{ amount: 250 }, { amount: 150.01, status: 'settled' }],
      warnings: ['over_month_cap'],
    },
  ],
  [
    'but not those of other months and people, or those that were taken back',
    {
      others: [
        { amount: 500, occurred_on: '2026-02-28' },
        { amount: 500, employee_id: 'omar' },
        { amount: 500, status: 'rejected' },
        { amount: 500, status: 'cancelled' },
      ],
    },
  ],
  ['an amount of one’s own', { violation: { amount: 50, overridden: true }, warnings: ['amount_overridden'] }],
  ['thirty days later', { violation: { discovered_on: '2026-03-01' }, today: '2026-03-31' }],
  [
    'thirty-one days later it is too late',
    { violation: { discovered_on: '2026-03-01' }, today: '2026-04-01', blockers: ['expired'] },
  ],
  ['the company’s own limit', { settings: { expiry_days: 10 }, today: '2026-03-21', blockers: ['expired'] }],
  [
    'a dismissal needs a hearing though it costs nothing',
    { violation: { penalty_kind: 'dismiss_without', amount: 0 }, blockers: ['needs_investigation'] },
  ],
  ['without a wage no cap is passed', { violation: { daily_wage: 0, amount: 0 } }],
])('the law’s limits: %s', (_, { violation, others = [], settings, today, warnings = [], blockers = [] }) => {
  // The baseline is in the list under the same id as the violation being checked, which
  // `penaltyChecks` must leave out. Otherwise the case of 500 would count 600 for the month and
  // pass the cap.
  const violations = [record(), ...others.map((other, at) => record({ id: `other ${at}`, ...other }))]
  // The limits allow half a halala for rounding: with a wage of 100 the five-day cap is passed
  // above 500.005, so 500 is within it and 500.01 isn't. Days are compared strictly: 1 to 31 March
  // is 30 and still in time, 1 April makes it 31.
  expect(penaltyChecks(record(violation), { violations, settings, today })).toEqual({ warnings, blockers })
})

test('the model schedule is whole', () => {
  const codes = MODEL_VIOLATION_SCHEDULE.map(({ code }) => code)
  // chapter('A', 3) gives A01, A02, A03.
  const chapter = (letter: string, count: number) =>
    Array.from({ length: count }, (_, at) => letter + String(at + 1).padStart(2, '0'))
  // Compares order as well as content; the three chapters make up the 50 items counted below.
  expect(codes).toEqual([...chapter('A', 16), ...chapter('O', 18), ...chapter('C', 16)])
  for (const item of MODEL_VIOLATION_SCHEDULE) {
    // The model's items are given `active` here to be checked like a company's own. The code as
    // second argument names the item that fails.
    expect(scheduleItemIssue({ ...item, active: true }), item.code).toBeNull()
    // The Arabic title needs at least one Arabic letter. The English one may hold only plain ASCII
    // and three typographic signs, so a stray Arabic letter fails it.
    expect([/[ء-ي]/.test(item.title_ar), /^[\x20-\x7e–’…]+$/.test(item.title_en)], item.code).toEqual([true, true])
  }
  // Two items with the same Arabic title would make the set smaller than 50.
  expect(new Set(MODEL_VIOLATION_SCHEDULE.map(({ title_ar }) => title_ar)).size).toBe(50)
  const ladder = (code: string) => MODEL_VIOLATION_SCHEDULE.find(item => item.code === code)?.penalties
  expect(ladder('A06')).toEqual([
    { k: 'pct', v: 30 },
    { k: 'pct', v: 50 },
    { k: 'days', v: 1 },
    { k: 'days', v: 2 },
  ])
  expect(ladder('A14')?.map(({ k }) => k)).toEqual(['days', 'promo', 'dismiss_without', 'none'])
})

// One day and two days have Arabic forms without a numeral, so each is tried by itself.
test.each<[PenaltyStep, string, string]>([
  [{ k: 'pct', v: 5 }, `${ltr('5%')} من الأجر اليومي`, '5% of daily wage'],
  [{ k: 'days', v: 1 }, 'خصم يوم واحد', '1 day wage'],
  [{ k: 'days', v: 2 }, 'خصم يومين', '2 days wage'],
  [{ k: 'dismiss_with', v: 0 }, 'فصل مع المكافأة', 'Dismissal with award'],
])('%o is told in both languages', (step, ar, en) => {
  // The first call leaves out the language, which also tests that Arabic is the default.
  expect([penaltyLabel(step), penaltyLabel(step, 'en')]).toEqual([ar, en])
})

test('what is approved together holds no dismissal, and nothing that lacks a step of the law', () => {
  // The dismissal has its hearing, so only its kind can keep it from being approved in a group.
  // The fine of 200 is above one day's wage and has no note. Sara's penalties come to 400, below
  // the month's cap of 500.
  const waiting = [
    record({ id: 'fired', tier: 'status', penalty_kind: 'dismiss_with', ...heard }),
    record({ id: 'late 1' }),
    record({ id: 'late 2', employee_id: 'omar' }),
    record({ id: 'unheard', tier: 'heavy', amount: 200 }),
  ]
  // Today is the day of the violations, so none has expired.
  const context = { violations: waiting, today: '2026-03-10' }
  const groups = groupPendingPenalties(waiting)
  // The groups run from light to grave, not in the order given, where the dismissal comes first.
  // The first one joins two employees, 100 + 100 = 200.
  expect(groups.map(group => [group.labels.en, group.total, groupApprovable(group, context)])).toEqual([
    ['Fines up to one day · Working hours', 200, true],
    ['Fines above one day (investigation required) · Working hours', 200, false],
    ['Dismissal & promotion decisions · Working hours', 100, false],
  ])
  // By employee, Sara has three records and Omar one, whatever their tier.
  expect(groupPendingPenalties(waiting, 'employee').map(({ records }) => records.length)).toEqual([3, 1])
})

test('the screens offer a decision to whom the server lets decide', () => {
  // Has an id but no role and no one to supervise, so each viewer below differs from it only in
  // what is added.
  const nobody: Viewer = { isOwner: false, approvalDepts: [], viewerId: 'boss', supervisors: [] }
  const boss = { ...nobody, supervisors: [{ employee_id: 'sara', supervisor_id: 'boss' }] }
  const fired = record({ penalty_kind: 'dismiss_with' })
  const omars = record({ employee_id: 'omar' })
  // The answers stand for Sara's fine, Sara's dismissal and Omar's fine, in this order.
  const may = (viewer: Viewer) => [record(), fired, omars].map(violation => canDecideViolation(violation, viewer))
  expect(may(nobody)).toEqual([false, false, false])
  // A supervisor decides on fines of his own people, but neither on a dismissal nor on somebody
  // else's employee.
  expect(may(boss)).toEqual([true, false, false])
  // The department may decide on a dismissal too, but Omar not on his own violation.
  expect(may({ ...nobody, approvalDepts: ['hr'], viewerId: 'omar' })).toEqual([true, true, false])
  expect(may({ ...nobody, isOwner: true, viewerId: undefined })).toEqual([true, true, true])
})
