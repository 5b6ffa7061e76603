import { expect, test } from 'vitest'
import type { RecurringEvent, RecurringRun, RecurringTemplate } from '../../foundation/backend/schema'
import { withoutMarks } from '../../foundation/text/ltr'
import { recentMonths, recurringMonthReport } from './monthReport'
import { type ActivityEntry, activityDetailText, recurringActivity } from './recurringActivity'
import { upcomingRuns } from './upcomingRuns'

const today = '2026-05-10'

test('what was missed comes first, and a template ends with its last invoice', () => {
  const template = (id: string, changes: Partial<RecurringTemplate>) =>
    ({
      ...{ id, title: id, customer_name: 'Noor', frequency: 'monthly', start_date: '2026-04-10', total: 115 },
      ...{ active: true, status: 'active', mode: null, end_date: null, max_runs: null, runs_done: 0, cursor_k: 0 },
      ...changes,
    }) as RecurringTemplate
  const runs = upcomingRuns(
    [
      template('Rent', {}),
      template('Almost over', { max_runs: 12, runs_done: 10, cursor_k: 1 }),
      template('Paused', { status: 'paused' }),
      template('Resumed', {
        ...{ frequency: 'weekly', start_date: '2026-04-20', end_date: '2026-05-11' },
        ...{ paused_on: '2026-04-20', skip_before: '2026-05-10' },
      }),
    ],
    today,
  )
  expect(runs.map(({ date, title, overdue }) => `${date} ${title}${overdue ? '!' : ''}`)).toEqual([
    '2026-04-10 Rent!',
    '2026-04-20 Resumed!',
    '2026-05-10 Almost over',
    '2026-05-10 Rent',
    '2026-05-11 Resumed',
    '2026-06-10 Almost over',
    '2026-06-10 Rent',
    '2026-07-10 Rent',
  ])
})

const run = (changes: Partial<RecurringRun>) =>
  ({
    ...{ id: 'r', template_id: 'rent', template_title: 'Rent', run_date: '2026-05-01', outcome: 'generated' },
    ...{ source: 'auto', amount: null, created_at: '2026-05-01T00:00:00Z' },
    ...changes,
  }) as RecurringRun

test('a month is summed to the halala, by template', () => {
  const report = recurringMonthReport(
    [
      ...[0.1, 0.2].map(amount => run({ amount })),
      run({ template_id: 'shop', template_title: 'Shop', amount: 5, source: 'manual' }),
      run({ amount: 100, run_date: '2026-04-30' }),
      run({ outcome: 'failed', amount: 100 }),
      run({ outcome: 'skipped' }),
    ],
    '2026-05',
  )
  expect(report).toMatchObject({ issued: 3, amount: 5.3, auto: 2, manual: 1, failed: 1, skipped: 1 })
  expect(report.byTemplate).toEqual([
    { template_id: 'shop', title: 'Shop', count: 1, amount: 5 },
    { template_id: 'rent', title: 'Rent', count: 2, amount: 0.3 },
  ])
  expect(recentMonths('2026-01-15', 3)).toEqual(['2026-01', '2025-12', '2025-11'])
})

test('changes and cycles are one log, the newest first', () => {
  const event = { id: 'e', created_at: '2026-05-02T00:00:00Z', event: 'paused', actor: null, detail: null }
  const log = recurringActivity(
    [event as RecurringEvent],
    [run({ source: 'manual', created_by: 'Sara' }), run({ outcome: 'failed', created_at: '2026-05-03T00:00:00Z' })],
  )
  expect(log.map(({ kind, by }) => [kind, by])).toEqual([
    ['failed', ''],
    ['paused', ''],
    ['generated_manual', 'Sara'],
  ])
})

test.each<[ActivityEntry['kind'], ActivityEntry['detail'], string]>([
  ['paused', { reason: 'Works', until: null }, 'Works · no resume date'],
  ['paused', { reason: '', until: '2026-06-01' }, 'until 2026-06-01'],
  ['edited', { title: { from: 'Rent', to: 'Shop' } }, 'title: Rent → Shop'],
  ['edited', { items: true, end_date: { from: null, to: '2026-06-01' } }, 'lines | end_date: — → 2026-06-01'],
  ['mode', { from: 'remind', to: 'auto' }, 'Reminder → Automatic'],
  ['generated_auto', { invoice: 'INV-1', date: today, amount: 115 }, 'INV-1 · 2026-05-10 · 115.00 SAR'],
  ['skipped', { date: today, note: 'passed_while_paused: مرّت' }, '2026-05-10 · Passed while paused'],
  ['reviewed', {}, ''],
])('%s is told with what matters of it', (kind, detail, expected) => {
  expect(withoutMarks(activityDetailText({ kind, detail }, 'en'))).toBe(expected)
})
