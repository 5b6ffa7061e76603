/*
 * Checks the lead and follow-up rules and the report figures on small rows built in place, with no
 * backend. The day is handed to the rules as a fixed text, so the results do not depend on when
 * the tests run. Most expectations are worked numbers: a change to a weight, a threshold or a
 * stage in leadRules will show up here.
 */
import { expect, test } from 'vitest'
import type { FollowUp, Lead } from '../../foundation/backend/schema'
import { dueLeads, followUpCounts, followUpIssues, followUpState, snoozedDate } from './followUps'
import { leadSourceStats, leadSummary, lossReasonCounts, pipelineByOwner, pipelineByStage } from './leadFigures'
import { canConvertLead, leadIssues, leadScore, nextLeadStatus } from './leadRules'

const TODAY = '2026-03-10'
/**
 * Only the fields that the rules read by default; the cast lets the others be undefined, which the
 * figures treat like null.
 */
const lead = (changes: Partial<Lead> = {}) =>
  ({ name: 'Sara', status: 'new', est_value: 0, next_follow_up: null, ...changes }) as Lead

// Each case spoils or completes a valid lead. '123456' is one character short of the seven
// required, and 'sara@noor' has no dot after the @.
test.each([
  [{ name: ' ' }, 'name'],
  [{ phone: '123456' }, 'phone'],
  [{ phone: '050 CALL ME' }, 'phone'],
  [{ phone: ' +966 50-123 4567 ' }, null],
  [{ email: 'sara@noor' }, 'email'],
  [{ email: 'sara@noor.sa' }, null],
  [{ est_value: '-1' }, 'value'],
  [{ status: 'lost', lost_reason: '' }, 'lost_reason'],
  [{ status: 'lost', lost_reason: 'price' }, null],
])('a lead entered as %j: %s', (entered, fault) => {
  expect(leadIssues({ name: 'Sara', status: 'new', ...entered })).toBe(fault)
})

// Value, stage and follow-up add up: 40 + 40 + 20 = 100, with a past date 40 + 40 + 4 = 84,
// without a date 28 + 15 + 0 = 43, and 6 + 5 = 11 for an empty lead. A lost one is not scored at
// all.
test.each([
  ['a good offer that is followed up', { est_value: 50_000, status: 'proposal', next_follow_up: TODAY }, 100, 'hot'],
  ['the same, forgotten', { est_value: 50_000, status: 'proposal', next_follow_up: '2026-03-09' }, 84, 'hot'],
  ['the middle', { est_value: 10_000, status: 'contacted' }, 43, 'warm'],
  ['a name and no more', {}, 11, 'cold'],
  ['lost', { est_value: 50_000, status: 'lost' }, 0, 'closed'],
] as const)('how hot a lead is: %s', (_, changes, score, temp) => {
  expect(leadScore(lead(changes), TODAY)).toEqual({ score, temp })
})

test('a lead goes on to its conversion, which a closed one never reaches', () => {
  const statuses = ['new', 'contacted', 'qualified', 'proposal', 'won', 'lost'] as const
  expect(statuses.map(nextLeadStatus)).toEqual(['contacted', 'qualified', 'proposal', 'won', null, null])
  expect(canConvertLead(lead())).toBe(true)
  // The lost lead is refused for its status, the won one for the customer it already has.
  for (const closed of [lead({ status: 'lost' }), lead({ status: 'won', customer_id: 'c' })]) {
    expect(canConvertLead(closed)).toBe(false)
  }
})

test('only open leads are hoped for, and only closed ones make the win rate', () => {
  expect(leadSummary([], TODAY)).toMatchObject({ conversion: 0, forecast: 0 })
  const won = lead({ status: 'won', est_value: 8000, source: 'tender', assigned_to: 'Mona' })
  // Two new leads, one proposal, three won and one lost; the missing sources, owners and loss
  // reason are left out on purpose to reach the fallbacks.
  const leads = [
    lead({ est_value: 100, next_follow_up: '2026-03-09' }),
    lead({ est_value: 100, next_follow_up: TODAY, assigned_to: 'Mona' }),
    lead({ est_value: 50, status: 'proposal', source: 'tender' }),
    ...[won, won, won],
    lead({ status: 'lost', est_value: 999, source: 'tender' }),
  ]
  // Conversion is 3 of 3 + 1, the forecast 10 + 10 + 30. Of the open leads, one is dated
  // yesterday, one today and one not at all, so overdue and noFollowUp are 1 each.
  expect(leadSummary(leads, TODAY)).toEqual({
    ...{ total: 7, open: 3, won: 3, lost: 1, conversion: 75 },
    ...{ pipeline: 250, forecast: 50, wonValue: 24_000, overdue: 1, noFollowUp: 1 },
  })
  // In the order of LEAD_STATUSES: contacted and qualified are empty but present.
  expect(pipelineByStage(leads).map(({ count, value }) => [count, value])).toEqual([
    ...[
      [2, 200],
      [0, 0],
      [0, 0],
    ],
    ...[
      [1, 50],
      [3, 24_000],
      [1, 999],
    ],
  ])
  expect(leadSourceStats(leads)).toEqual([
    { source: 'tender', leads: 5, won: 3, lost: 1, value: 24_000, rate: 75 },
    { source: 'other', leads: 2, won: 0, lost: 0, value: 0, rate: 0 },
  ])
  expect(lossReasonCounts(leads)).toEqual([{ name: 'other', value: 1 }])
  // The leads without an owner come first with 100 + 50 open; the 24,000 that Mona won does not
  // lift her.
  expect(pipelineByOwner(leads)).toEqual([
    { owner: '—', open: 2, won: 0, value: 150 },
    { owner: 'Mona', open: 1, won: 3, value: 100 },
  ])
})

test('a follow-up is due by its day, until it is closed', () => {
  const one = (due_date: string, status = 'open') => ({ due_date, status }) as FollowUp
  // The last two are closed, and their status outweighs their dates.
  const all = [one('2026-03-09'), one(TODAY), one('2026-03-11'), one('2026-03-01', 'done'), one(TODAY, 'cancelled')]
  const states = ['overdue', 'today', 'upcoming', 'done', 'cancelled']
  expect(all.map(each => followUpState(each, TODAY))).toEqual(states)
  expect(followUpCounts([...all, one(TODAY)], TODAY)).toMatchObject({ overdue: 1, today: 2, upcoming: 1, done: 1 })
  expect(followUpIssues({ title: ' ', due_date: TODAY })).toBe('title')
  expect(followUpIssues({ title: 'Call', due_date: '' })).toBe('due')
})

test.each([
  ['today, as every new lead is', { next_follow_up: TODAY }, 1],
  ['later', { next_follow_up: '2026-03-11' }, 0],
  ['today, and a follow-up says so', { next_follow_up: TODAY, id: 'planned' }, 0],
  ['today, but it is lost', { next_follow_up: TODAY, status: 'lost' }, 0],
] as const)('the follow-ups tell of a lead that is due %s', (_, lead, count) => {
  // This open follow-up is there in every case, but only holds back the lead whose id it names.
  const planned = { status: 'open', lead_id: 'planned' } as FollowUp
  expect(dueLeads([{ status: 'new', ...lead } as Lead], [planned], TODAY)).toHaveLength(count)
})

// The overdue one counts from today, 10 March + 7; the other from its own date, 13 March + 7.
test.each([
  ['overdue', '2026-02-01', '2026-03-17'],
  ['upcoming', '2026-03-13', '2026-03-20'],
])('a week later, from today at the earliest: %s', (_, due, expected) => {
  expect(snoozedDate(due, TODAY)).toBe(expected)
})
