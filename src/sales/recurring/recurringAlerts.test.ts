/*
 * Pins down which alerts recurringAlerts raises, at what level and in what order. A base template
 * and a base run are varied one case at a time, and `told` boils the result down to "level kind"
 * strings. Comparing whole arrays means that an unexpected extra alert fails a case too.
 */
import { expect, test } from 'vitest'
import type { RecurringDigest, RecurringRun, RecurringTemplate } from '../../foundation/backend/schema'
import { withoutMarks } from '../../foundation/text/ltr'
import { recurringAlerts } from './recurringAlerts'

/**
 * Fixed, and passed in as the current day, so the day counts below don't depend on the clock.
 */
const today = '2026-05-10'
/**
 * Unchanged, this raises only "warn due": its first cycle is today, max_runs gives it an end and
 * its last review is nine days old. Changes are spread last and so win.
 */
const rent = (changes: Partial<RecurringTemplate> = {}) =>
  ({
    ...{ id: 'r', title: 'Rent', customer_name: 'Noor', created_at: '2026-01-01T00:00:00Z', status: 'active' },
    ...{ active: true, mode: 'remind', frequency: 'monthly', start_date: today, end_date: null, max_runs: 12 },
    ...{ runs_done: 0, cursor_k: 0, notify_days: 3, last_reviewed_at: '2026-05-01T00:00:00Z', paused_until: null },
    ...changes,
  }) as RecurringTemplate
/**
 * By default a failed automatic run of today's cycle of the template above.
 */
const run = (changes: Partial<RecurringRun>) =>
  ({
    ...{ id: 'run', template_id: 'r', template_title: 'Rent', run_date: today, outcome: 'failed', source: 'auto' },
    ...changes,
  }) as RecurringRun
const cron = { installed: true, jobs: [], last_run: null }

/**
 * Only an omitted job falls back to `cron`; an explicit null is passed on as an unknown status.
 */
const alerts = (template: RecurringTemplate, runs: RecurringRun[] = [], job: typeof cron | null = cron) =>
  recurringAlerts({ templates: [template], runs, digests: [], today, cron: job })
const told = (...given: Parameters<typeof alerts>) => alerts(...given).map(({ level, kind }) => `${level} ${kind}`)

// The cases sit on the limits: with notify_days 3, 13 May is soon and 14 May isn't; a pause ending
// in seven days is told, in eight it isn't. 22:00 UTC on 9 May is already 10 May in Riyadh, hence
// "made today".
test.each<[string, Partial<RecurringTemplate>, string[]]>([
  ['what is due today waits for somebody', {}, ['warn due']],
  ['what the server bills waits for nobody', { mode: 'auto' }, ['info due']],
  ['three days ahead is soon', { start_date: '2026-05-13' }, ['warn soon']],
  ['four days ahead isn’t', { start_date: '2026-05-14' }, []],
  ['who wants no warning gets none', { start_date: '2026-05-11', notify_days: 0 }, []],
  ['what never ends is told as long as it runs', { runs_done: 1, cursor_k: 1, max_runs: null }, ['warn open']],
  [
    'nobody looked for 91 days',
    { start_date: '2027-01-01', last_reviewed_at: '2026-02-08T09:00:00Z' },
    ['warn review'],
  ],
  ['a pause that ends within a week', { status: 'paused', paused_until: '2026-05-17' }, ['info resume']],
  ['a pause that ends later', { status: 'paused', paused_until: '2026-05-18' }, []],
  ['a pause without an end', { status: 'paused' }, ['info paused']],
  ['one of a template made today', { status: 'paused', created_at: '2026-05-09T22:00:00Z' }, []],
  ['an ended template', { status: 'stopped', last_reviewed_at: '2025-01-01T00:00:00Z' }, []],
])('%s', (_, changes, expected) => {
  expect(told(rent(changes))).toEqual(expected)
})

// In the second case the cursor has moved from 0 to 1, past the cycle that failed.
test.each<[string, Partial<RecurringTemplate>, string[]]>([
  ['a failure stands in place of the pause that it caused', { status: 'paused' }, ['danger failed', 'danger failed']],
  ['it is over once its cycle was billed', { runs_done: 1, cursor_k: 1 }, []],
  ['it is over once somebody ended the template', { status: 'stopped' }, []],
])('%s', (_, changes, expected) => {
  expect(told(rent(changes), [run({ id: '1' }), run({ id: '2' })])).toEqual(expected)
})

test('what the server billed is told for a week, and a missing job only while templates count on it', () => {
  const next = rent({ start_date: '2026-09-01' })
  const billed = (run_date: string) => run({ run_date, outcome: 'generated', invoice_number: 'INV-7' })
  // 3 May is seven days back and still told; 2 May is eight.
  expect(told(next, [billed('2026-05-03'), billed('2026-05-02')])).toEqual(['info issued'])
  expect(told(next, [run({ ...billed(today), source: 'manual' })])).toEqual([])

  const missing = { ...cron, installed: false }
  expect(told({ ...next, mode: 'auto' }, [], missing)).toEqual(['danger cron'])
  // An unknown job status raises nothing; only one known to be not installed does.
  expect(told({ ...next, mode: 'auto' }, [], null)).toEqual([])
  expect(told(next, [], missing)).toEqual([])
})

// The failed run belongs to 'r' and the paused template is 'other', so the failure doesn't replace
// the pause alert.
test('the worst comes first, in words that the user knows', () => {
  const found = recurringAlerts({
    ...{ today, cron, templates: [rent({ status: 'paused', pause_reason: 'Works', id: 'other' })] },
    runs: [run({ note: 'period_locked: 2026-04-30' })],
    digests: [{ id: 'd', month: '2026-04', seen_at: null } as RecurringDigest],
  })
  expect(found.map(({ id, template_id }) => [id, template_id])).toEqual([
    ['failed:x', null],
    ['paused:other', 'other'],
    ['digest:d', 'd'],
  ])
  // Direction marks are stripped so that the English can be compared as plain text.
  const texts = found.map(({ en }) => withoutMarks(en))
  expect(texts[0]).toMatch(/^Issuing «Rent» for 2026-05-10 failed: /)
  expect(texts[0]).not.toContain('period_locked')
  expect(texts[1]).toBe('«Rent» is paused (Works) with no resume date.')
  // The Arabic keeps its marks: a left-to-right isolate around the date, and a word joiner after
  // each hyphen that prevents a line break there.
  expect(found[0].ar).toContain('بتاريخ \u20662026-\u206005-\u206010\u2069')
})
