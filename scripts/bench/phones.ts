/*
 * Measures the service that phones call, under the load of many phones and then for single pages.
 * The database is filled with years of data for 500 employees, each with a device. `ask` signs a
 * call, sends it and returns its time, and throws when the answer isn't ok. The load test starts
 * calls at a fixed pace without waiting for answers, whereas the later pages are asked one at a
 * time.
 */
import { testBackend } from '../../backend/testing'
import { makeDeviceKey, signedCall } from '../../src/mobile/deviceKey'
import { fill, newCompany } from './company/openCompany'
import { type Report, usualAndLongest } from './report'

/**
 * Together with `EVERY_MS` this sets the pace: 30,000 / 500 is one call every 60 ms.
 */
const PHONES = 500
/** Each asks for its first page again. */
const EVERY_MS = 30_000
/**
 * At 60 ms apart they take about 12 seconds. Being fewer than the phones, they come from phones 1
 * to 200, once each.
 */
const CALLS = 200

/** What the phones of a large employer ask all day. */
export default async function phones(report: Report): Promise<void> {
  const backend = await testBackend()
  const { owner } = await newCompany(backend)
  // One pair of keys serves all the devices: the fill stores its public half for every phone, and
  // `ask` signs with the private half.
  const { privateKey, publicKeyB64 } = await makeDeviceKey()
  // Each phone sends 1,000 messages and also receives 1,000, because 7 shares no factor with 500
  // and so each round of messages reaches everybody once. Phone 1 sends its first to 'e21': 1 + (7
  // + 13) % 500. Every one of the 120 payroll runs keeps its 500 lines in a single JSON value.
  await fill(
    backend,
    `
    insert into app.employees (id, tenant_id, name, employee_code)
    select 'e' || n, '${owner}', 'Employee ' || n, n from generate_series(1, ${PHONES}) as n;
    insert into app.employee_devices (id, employee_id, label, via, public_key)
    select 'phone ' || n, 'e' || n, 'Phone', 'hr', '${publicKeyB64}' from generate_series(1, ${PHONES}) as n;
    insert into public.work_shifts (id, tenant_id, name, start_time, end_time)
    values ('day', '${owner}', 'Day', '08:00', '17:00');
    insert into public.shift_assignments (tenant_id, employee_id, shift_id, from_date)
    select '${owner}', 'e' || n, 'day', date '2026-01-01' from generate_series(1, ${PHONES}) as n;
    insert into public.work_sites (tenant_id, name, lat, lng)
    select '${owner}', 'Site ' || n, 24.7, 46.7 from generate_series(1, 20) as n;
    insert into public.attendance (tenant_id, employee_id, date, status, check_in, check_out, source)
    select '${owner}', 'e' || n, day, 'present', day::date || 'T08:05:00', day::date || 'T17:00:00', 'mobile'
    from generate_series(1, ${PHONES}) as n, generate_series(current_date - 60, current_date - 1, interval '1 day') as day;
    insert into app.mobile_messages (sender_id, recipient_id, body, created_at, read_at)
    select 'e' || n, 'e' || (1 + (n * 7 + message * 13) % ${PHONES}), 'A message', now() - message * interval '1 hour', now()
    from generate_series(1, ${PHONES}) as n, generate_series(1, 1000) as message;
    insert into app.mobile_notifications (employee_id, title, created_at)
    select 'e' || n, 'Check-in', now() - news * interval '1 hour'
    from generate_series(1, ${PHONES}) as n, generate_series(1, 200) as news;
    insert into public.announcements (tenant_id, created_at, title, body)
    select '${owner}', now() - n * interval '1 day', 'News ' || n, repeat('text ', 100) from generate_series(1, 3000) as n;
    insert into public.milestones (tenant_id, created_at, kind, title)
    select '${owner}', now() - n * interval '1 day', 'personal', 'Day ' || n from generate_series(1, 3000) as n;
    insert into public.payroll (
      tenant_id, month, total, net_paid, gosi_deducted, gosi_employee, gosi_employer, details)
    select '${owner}', to_char(current_date - n * interval '1 month', 'YYYY-MM'), 0, 0, true, 0, 0, (
      select jsonb_agg(jsonb_build_object('employee_id', 'e' || line, 'name', 'Employee ' || line, 'net', 5000 + n,
        'gosi_employee', 450, 'gosi_employer', 500, 'absences', 0, 'advance_deduction', 0, 'bonus', 0, 'penalty', 0,
        'overtime', 100, 'overtime_minutes', 120, 'late_deduction', 0, 'salary', 5000, 'housing_allowance', 1250))
      from generate_series(1, ${PHONES}) as line)
    from generate_series(1, 120) as n;
    analyze;`,
  )

  async function ask(phone: number, action = 'home'): Promise<number> {
    // Signing is the phone's work, so it is done before the clock starts.
    const body = await signedCall({ deviceId: `phone ${phone}`, name: '', privateKey }, action)
    const started = performance.now()
    const { data } = await backend.client().functions.invoke('mobile-api', { body })
    // `invoke` returns an error instead of throwing it. Unchecked, a quick refusal would count as
    // a quick answer.
    if (!data?.ok) throw new Error(`A phone was refused: ${JSON.stringify(data)}`)
    return performance.now() - started
  }
  // These first answers aren't recorded, so what only the first calls cost stays out of the times.
  for (let phone = 1; phone <= 5; phone++) await ask(phone)
  const calls: Promise<number>[] = []
  for (let call = 0; call < CALLS; call++) {
    // Not awaited on purpose: the next call leaves on time even if this one is slow, so waiting
    // calls pile up as they would with real phones. The remainder plus 1 keeps the number within 1
    // to 500.
    calls.push(ask((call % PHONES) + 1))
    await new Promise(next => setTimeout(next, EVERY_MS / PHONES))
  }
  const times = (await Promise.all(calls)).sort((a, b) => a - b)
  report(`The first page of ${PHONES} phones, each every 30 s`, usualAndLongest(times), 'under 100 ms')
  for (const [action, what] of [
    ['threads', 'the talks of one, with 2000 messages'],
    ['payslips', 'the payslips of ten years'],
    ['directory', 'the directory'],
  ]) {
    const answers: number[] = []
    // Each call waits for the one before, so these times hold no queueing. Twenty different phones
    // are asked, not one repeatedly.
    for (let phone = 1; phone <= 20; phone++) answers.push(await ask(phone, action))
    report(`  ${what}`, usualAndLongest(answers.sort((a, b) => a - b)))
  }
  await backend.close()
}
