/*
 * Works with recurring templates as a page does. openPage signs a company up, opens the table of
 * templates and returns the steps along with small readers of what they leave behind: rows, toasts
 * and activity. The test then saves, issues, pauses, resumes, stops and reviews templates on one
 * backend. Each stage starts from what the stage before left, so their order matters, and toasts
 * are emptied in between so that a check sees just its own.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Customer } from '../src/foundation/backend/schema'
import { todayISO } from '../src/foundation/text/dates'
import { type TestBackend, testBackend } from './testing'

let backend: TestBackend
beforeAll(async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  backend = await testBackend()
})
afterAll(() => backend.close())

/** The templates of a page that the backend served to a new company. */
async function openPage() {
  // Drops modules loaded earlier, so their state starts anew. The imports below all follow it and
  // share one set of modules, which lets onToast hear what the steps report.
  vi.resetModules()
  vi.stubGlobal('window', { __NAVO_BACKEND__: { url: backend.url, anonKey: backend.anonKey } })
  const { supabase } = await import('../src/foundation/backend/client')
  const { tenantContext } = await import('../src/foundation/backend/tenantContext')
  const { onToast } = await import('../src/foundation/kit/notices/toasts')
  const { recurringTables } = await import('../src/sales/recurring/recurringTables')
  const { readActivity } = await import('../src/sales/recurring/recurringRuns')
  const { recurringSteps } = await import('../src/sales/recurring/recurringSteps')

  const { data, error } = await supabase.auth.signUp({ email: 'rents@company.test', password: 'correct horse' })
  // The client returns a failed sign-up as a value and does not throw it, so without this line the
  // test would go on with no user.
  if (error) throw error
  const opt = { recurring_invoices: true, recurring_runs: true, recurring_events: true, recurring_digests: true }
  tenantContext.set({ id: data.user?.id ?? null, scoped: true, opt })
  const toasts: string[] = []
  onToast(({ message }) => toasts.push(message))
  recurringTables.templates.open()
  return {
    register: (customer: Customer) => supabase.from('customers').insert(customer).throwOnError(),
    steps: recurringSteps('Sara'),
    // Returns the collected toasts and empties the list, so a call gives those since the last
    // call.
    toasts: () => toasts.splice(0),
    template: (title: string) => {
      // Looks the row up anew at each call, so a test sees the current state. Titles serve as keys
      // here and must differ.
      const found = recurringTables.templates.state.get().rows.find(row => row.title === title)
      if (!found) throw new Error(title)
      return found
    },
    // An empty id asks for the activity of all templates. Entries read like 'Shop paused Sara',
    // newest first, and the inner template is the one named in the entry, not the function above.
    activity: async (template = '') =>
      (await readActivity(template, 300)).rows.map(({ kind, template, by }) => `${template} ${kind} ${by}`),
  }
}

test('templates are kept, billed, paused and ended, and the page shows what the server made of it', async () => {
  const { register, steps, template, toasts, activity } = await openPage()
  const today = todayISO()
  const customer = { id: 'c1', name: 'Noor', code: 'C-1', tax_number: null, address: 'Riyadh' } as Customer
  await register(customer)
  const line = { id: '', item_code: '', description: 'Office', qty: 2, unit_price: 50.25, tax_rate: 15 }
  const entered = {
    ...{ customer_id: 'c1', customer_name: 'Noor', frequency: 'monthly' as const, start_date: today, end_date: null },
    ...{ max_runs: null, credit_days: 5, notify_days: null, notes: null, open_ended: false },
    items: [{ ...line, discount_type: 'amount' as const, discount_value: 0 }],
  }
  for (const title of ['Office', 'Shop', 'Store']) {
    expect(await steps.saveManagedTemplate({ ...entered, title, max_runs: 3 }, customer)).toBe(true)
  }
  // The total is 2 × 50.25 = 100.50 plus 15% tax of 15.075, which makes 115.575 and is rounded to
  // 115.58. The missing notify_days was filled in with 3.
  expect(template('Office')).toMatchObject({
    ...{ status: 'active', mode: 'remind', payment_method: 'credit', notify_days: 3, credit_days: 5, total: 115.58 },
    ...{ customer_id: 'c1', customer_code: 'C-1', customer_address: 'Riyadh', created_by: 'Sara', open_ended: false },
  })

  // No template has the id 'gone', so one of the three fails without stopping the other two. The
  // toasts give the reason first and then the sum: 2 issued, 1 failed.
  await steps.issueNowManaged([template('Office'), { id: 'gone' }, template('Store')])
  expect(toasts()).toEqual([expect.stringMatching(/^تعذّر الإصدار: /), 'أُصدرت 2 وفشلت 1 — راجع التنبيهات.'])
  expect((await activity()).slice(0, 2)).toEqual(['Store generated_manual Sara', 'Office generated_manual Sara'])
  expect(template('Store').runs_done).toBe(1)
  // Office starts today and is monthly, so after the invoice above nothing is due and no second
  // one is made.
  await steps.issueNowManaged([template('Office')])
  expect(toasts()).toEqual(['لا توجد فواتير مستحقة.'])

  // The row is read once here and passed on as it was, while the checks below read the template
  // again.
  const action = { row: template('Shop'), reason: 'Works', until: '', policy: 'skip' } as const
  await steps.applyTemplateAction({ ...action, kind: 'pause' })
  await steps.applyTemplateAction({ ...action, kind: 'resume' })
  // Resuming clears the reason for the pause, and the policy 'skip' sets skip_before to today.
  expect(template('Shop')).toMatchObject({ status: 'active', pause_reason: null, skip_before: today })
  // This copy has neither an end date nor a limit of runs, and auto is refused for it. The stored
  // row with its limit of 3 runs is accepted right after.
  const endless = { ...action.row, max_runs: null }
  toasts()
  expect(await steps.applyTemplateAction({ ...action, row: endless, kind: 'auto' })).toBe(false)
  expect(toasts()).toEqual([expect.stringContaining('حدّد تاريخ نهاية')])
  await steps.applyTemplateAction({ ...action, kind: 'auto' })
  await steps.applyTemplateAction({ ...action, kind: 'stop' })
  expect(template('Shop')).toMatchObject({ mode: 'auto', status: 'stopped', stop_reason: 'Works' })
  toasts()
  // Once stopped, a template can be neither edited nor resumed, and both attempts give the same
  // message.
  expect(await steps.saveManagedTemplate({ ...entered, title: 'Shop' }, customer, template('Shop'))).toBe(false)
  expect(await steps.applyTemplateAction({ ...action, kind: 'resume' })).toBe(false)
  expect(toasts()).toEqual(Array(2).fill(expect.stringContaining('القالب المنتهي نهائيًا لا يُعدَّل')))
  // The refused attempts leave no entry, so five events remain.
  expect(await activity(action.row.id)).toEqual(
    ['stopped', 'mode', 'resumed', 'paused', 'created'].map(event => `Shop ${event} Sara`),
  )

  await steps.reviewAllTemplates()
  expect(toasts()).toHaveLength(1)
  // The stopped Shop is not reviewed. Sorting keeps the check free of the order in which the other
  // two were.
  const reviewed = (await activity()).filter(entry => entry.includes(' reviewed ')).sort()
  expect(reviewed).toEqual(['Office reviewed Sara', 'Store reviewed Sara'])
})
