/*
 * Exercises the whole recurring screen through what a user sees and clicks, with the tables and
 * the backend client replaced. The mutable object "known" is what the table mock reads on each
 * render, and "open" resets it before showing the screen. Backend calls are recorded by "sent" and
 * stay pending until a test calls "answer", which makes the state during issuing observable.
 * Several tests run for both the managed and the basic screen, since both must keep the same
 * promises.
 */
import { screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { Customer, InventoryItem, RecurringRun, RecurringTemplate } from '../../foundation/backend/schema'
import { newInvoiceLine } from '../../foundation/tax/invoiceMaths'
import { addDays, addMonths, todayISO } from '../../foundation/text/dates'
import { RecurringManager } from './RecurringManager'

/**
 * Held as one object that is changed in place, because the table mock below closes over it. A null
 * for managed stands for the time before it is known which screen applies.
 */
const known: { exists: boolean | null; managed: boolean | null; rows: RecurringTemplate[]; runs: RecurringRun[] } = {
  ...{ exists: true, managed: true, rows: [], runs: [] },
}
const sent = vi.fn()
/**
 * Holds the resolver of the latest call alone, so calls have to be answered one by one, in the
 * order they are sent.
 */
let answer: (value: object) => void
vi.mock('../../foundation/backend/client', () => ({
  supabase: {
    // The promise stays open until the test answers it. An immediate reply would leave no time to
    // see the disabled buttons.
    rpc: (name: string, args: object) => {
      sent(name, args)
      return new Promise(resolve => {
        answer = resolve
      })
    },
  },
}))
const insertRow = vi.fn().mockResolvedValue({})
const updateRow = vi.fn().mockResolvedValue(true)
// Vitest lifts this call above the imports, so the factory can run before the constants of this
// file are set. The mocks are therefore wrapped in functions that look them up when called; naming
// insertRow directly could fail at load.
vi.mock('./recurringTables', () => {
  const source = (rows: object[]) => ({ rows, loading: false, connected: true, capped: false })
  return {
    afterRecurringChange: async () => {},
    useRecurringChanges: () => 0,
    recurringTables: {
      templates: {
        actions: { insertRow: (row: object) => insertRow(row), updateRow: (...args: object[]) => updateRow(...args) },
      },
      digests: {},
    },
    // Read anew on each render, so the rows that "open" has set are the ones shown.
    useRecurringTables: () => ({ ...known, templates: source(known.rows), digests: source([]), cron: null }),
  }
})

/**
 * The real current day, because the manager falls back to it when no day is passed in.
 */
const today = todayISO()
/**
 * Without changes this is a monthly reminder that starts today and has billed nothing, so exactly
 * one invoice is due. The changes are spread last and override any of the defaults.
 */
const template = (id: string, changes: Partial<RecurringTemplate> = {}) =>
  ({
    ...{ id, title: id, customer_name: 'Noor', created_at: '2026-01-01T00:00:00Z', status: 'active', active: true },
    ...{ mode: 'remind', frequency: 'monthly', start_date: today, end_date: null, max_runs: 12, runs_done: 0 },
    ...{ cursor_k: 0, notify_days: 3, last_reviewed_at: null, paused_until: null, total: 115, items: [] },
    ...changes,
  }) as RecurringTemplate
/**
 * Both customers share a name, so only the code can tell them apart, and only the second has a tax
 * number to be copied.
 */
const customers = [
  { id: 'c1', name: 'Noor', code: 'C-1' },
  { id: 'c2', name: 'Noor', code: 'C-2', tax_number: '300000000000003' },
] as Customer[]
const items = [{ id: 'i1', code: 'CLEAN', name: 'Cleaning', sale_price: 250 }] as InventoryItem[]

/**
 * All fields are reset before the changes are applied, so nothing set by an earlier test leaks
 * into the next.
 */
function open(changes: Partial<typeof known>, canIssue = true) {
  Object.assign(known, { exists: true, managed: true, rows: [], runs: [] }, changes)
  return show(<RecurringManager customers={customers} items={items} user="Sara" canIssue={canIssue} />)
}
// Clears the recorded calls but keeps the resolved values given above, which the saving tests rely
// on.
beforeEach(() => vi.clearAllMocks())

test.each<[string, Partial<typeof known>, string[]]>([
  ['nothing can be pressed until it is known who bills', { exists: true, managed: null }, []],
  ['without the daily job somebody bills, and is told of it', { managed: false }, ['rec-upgrade', 'recurring-new']],
  ['without any table only that is told', { exists: false, managed: false }, ['recurring-notenabled']],
  ['with all of them templates are managed', {}, ['rec-manager', 'recurring-new']],
])('%s', (_, changes, expected) => {
  open({ ...changes })
  const shown = ['rec-upgrade', 'recurring-notenabled', 'rec-manager', 'recurring-new'].filter(id =>
    screen.queryByTestId(id),
  )
  // The ids come out in the order of the list above, not of the page, so the expected arrays must
  // follow that order.
  expect(shown).toEqual(expected)
  if (expected.length === 0) expect(screen.queryAllByRole('button')).toEqual([])
})

/**
 * Here too the fixed list sets the order of the result, whatever the order of the buttons.
 */
const offered = (id: string) =>
  ['run', 'pause', 'resume', 'stop', 'auto', 'remind', 'review', 'edit', 'del'].filter(action =>
    screen.queryByTestId(`recurring-${action}-${id}`),
  )

test('a template offers what its state allows', () => {
  // This run is what keeps the "failed" template from being deleted: its cursor is still 0, just
  // like that of "due", which can be.
  const failed = { id: 'f', template_id: 'failed', outcome: 'failed', run_date: today } as RecurringRun
  // Each row isolates one rule. "auto" starts in 9 days, so nothing can be issued yet; "over" has
  // done 1 of 1 invoices, so a pause makes no sense, though it can still be stopped for good.
  const rows = [
    template('due'),
    template('auto', { mode: 'auto', start_date: addDays(9), runs_done: 1, cursor_k: 1 }),
    template('failed', { status: 'paused' }),
    template('over', { max_runs: 1, runs_done: 1, cursor_k: 1 }),
    template('stopped', { status: 'stopped', runs_done: 1, cursor_k: 1 }),
  ]
  open({ rows, runs: [failed] })
  expect(Object.fromEntries(rows.map(({ id }) => [id, offered(id)]))).toEqual({
    due: ['run', 'pause', 'stop', 'auto', 'review', 'edit', 'del'],
    auto: ['pause', 'stop', 'remind', 'review', 'edit'],
    failed: ['resume', 'stop', 'auto', 'review', 'edit'],
    over: ['stop', 'auto', 'review', 'edit'],
    stopped: [],
  })
  // The dot appears because one of the templates issues automatically, even though another tab is
  // open.
  expect(field('rec-tab-control').textContent).toContain('●')
})

test('who doesn’t decide on credit sees all, and can issue and change nothing', () => {
  // Six reviews that are long overdue give six alerts, more than the strip shows at first.
  const late = Array.from({ length: 6 }, (_, at) => template(`t${at}`, { last_reviewed_at: '2020-01-01T00:00:00Z' }))
  // Starting in 9 days keeps the templates from being due.
  open({ rows: late.map(row => ({ ...row, start_date: addDays(9) })) }, false)
  expect(screen.getAllByTestId('rec-alert-review')).toHaveLength(4)
  expect(screen.queryByText('Reviewed')).toBeNull()
  // Deleting depends on whether a template has billed, not on the right to issue, so it remains.
  expect(offered('t0')).toEqual(['del'])
  click('rec-alerts-more')
  expect(screen.getAllByTestId('rec-alert-review')).toHaveLength(6)
})

test.each([true, false])('while invoices are issued, nothing issues them again (managed: %s)', async managed => {
  // Each template has one invoice due, for today, so the click issues without a question.
  open({ managed, rows: [template('rent'), template('shop')] })
  click('recurring-generate-all')
  await waitFor(() => expect(field('recurring-generate-all').disabled).toBe(true))
  expect(field('recurring-run-rent').disabled).toBe(true)
  // A second click while the first call is pending must send nothing.
  click('recurring-generate-all')
  // One call although two templates are due: they are issued in turn, and "shop" waits for the
  // answer on "rent".
  expect(sent.mock.calls).toEqual([['recurring_issue_now', { p_template_id: 'rent', p_actor: 'Sara' }]])
  // Answering the first call lets the second go out. The button comes back only once both are
  // answered.
  answer({ data: { issued: 1, failed: 0, problems: [] }, error: null })
  await waitFor(() => expect(sent).toHaveBeenCalledTimes(2))
  answer({ data: { issued: 0, failed: 0, problems: [] }, error: null })
  await waitFor(() => expect(field('recurring-generate-all').disabled).toBe(false))
})

test.each([true, false])(
  'several invoices of the past are issued after a question alone (managed: %s)',
  async managed => {
    // Two months back on a monthly schedule makes 3 runs: two months ago, one month ago and today.
    // With the one of "shop" that gives the 4 of the first question.
    const start_date = addMonths(today, -2) ?? ''
    open({ managed, rows: [template('rent', { start_date }), template('shop')] })
    for (const [button, invoices] of [
      ['recurring-generate-all', 4],
      ['recurring-run-rent', 3],
    ] as const) {
      click(button)
      expect(
        screen.getByText(new RegExp(`^${invoices} invoices will be issued, the first for ${start_date}`)),
      ).toBeDefined()
    }
    // Neither click may have sent anything, as both questions were left unanswered.
    expect(sent).not.toHaveBeenCalled()
    // With a single invoice for today there is nothing to catch up, so this one goes out at once.
    click('recurring-run-shop')
    await waitFor(() => expect(sent).toHaveBeenCalledOnce())
  },
)

test('a template is for the one customer who was chosen, and has an end unless it is meant to have none', async () => {
  open({})
  click('recurring-new')
  type('recurring-f-title', 'Cleaning')
  field('recurring-f-customer_id').focus()
  // Typed in lower case, and by code, because the name would match both customers.
  type('recurring-f-customer_id', 'c-2')
  ;(await screen.findByRole('option', { name: /C-2/ })).click()
  field('rec-line-items-0-item_code').focus()
  type('rec-line-items-0-item_code', 'clean')
  ;(await screen.findByRole('option', { name: /Cleaning/ })).click()
  // The price is filled in from the chosen item, so saving has to wait until it is there.
  await waitFor(() => expect(field('rec-line-items-0-unit_price').value).toBe('250'))
  click('recurring-save')
  await screen.findByText(/Set an end date or a maximum count/)
  // The refused save must stop before the table, not just show a message.
  expect(insertRow).not.toHaveBeenCalled()

  // Saying that the missing end is on purpose is all that changes between the refused and the
  // accepted save.
  type('recurring-f-open_ended_ui', 'yes')
  click('recurring-save')
  await waitFor(() => expect(insertRow).toHaveBeenCalledOnce())
  // The answer "yes" is stored as the boolean open_ended, and the name and tax number are copied
  // from the chosen customer.
  expect(insertRow.mock.calls[0][0]).toMatchObject({
    ...{ title: 'Cleaning', customer_id: 'c2', customer_name: 'Noor', customer_tax_number: '300000000000003' },
    ...{ open_ended: true, start_date: today, notify_days: 3, credit_days: 30, created_by: 'Sara' },
    items: [{ id: 'l0', item_code: 'CLEAN', description: 'Cleaning', qty: 1, unit_price: 250, tax_rate: 15 }],
  })
})

test('a template that has billed keeps its schedule, and what is known of a customer who is gone', async () => {
  const items = [{ ...newInvoiceLine(), description: 'Rent', qty: 1, unit_price: 100 }]
  // The customer id is in no register here, so the name can come from the template alone.
  const begun = { runs_done: 1, cursor_k: 1, customer_id: 'gone', customer_name: 'Huda', items }
  open({ rows: [template('begun', begun), template('new', { customer_id: 'c1' })] })
  click('recurring-edit-new')
  // The counterpart: a template that has not billed may still move its start.
  expect(field('recurring-f-start_date').readOnly).toBe(false)
  click('recurring-cancel')

  click('recurring-edit-begun')
  expect(field('recurring-f-frequency').disabled).toBe(true)
  expect(field('recurring-f-start_date').readOnly).toBe(true)
  expect(field('recurring-f-customer_id').value).toBe('Huda')
  type('recurring-f-title', 'Larger office')
  click('recurring-save')
  await waitFor(() => expect(updateRow).toHaveBeenCalledOnce())
  const [id, changes] = updateRow.mock.calls[0]
  expect([id, changes.title, changes.customer_name, changes.last_changed_by]).toEqual([
    ...['begun', 'Larger office', 'Huda', 'Sara'],
  ])
  // The id is left out of the update rather than sent empty, so the stored link to the customer is
  // not overwritten.
  expect(changes).not.toHaveProperty('customer_id')
})
