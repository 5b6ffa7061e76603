import { testBackend } from '../../backend/testing'
import { fill, newCompany } from './company/openCompany'
import { type Report, timesOf, usualAndLongest } from './report'

/** A contractor with years of certificates, a clinic with years of appointments and a landlord with years of rent. */
export default async function contractors(report: Report): Promise<void> {
  const backend = await testBackend()
  const { client, owner } = await newCompany(backend)
  await fill(
    backend,
    `
    insert into app.projects (id, tenant_id, code, name)
    select 'p' || n, '${owner}', 'P' || n, 'مشروع ' || n from generate_series(1, 200) as n;
    insert into public.con_boq_items (id, tenant_id, project_id, code, description, qty, unit_price)
    select 'i' || n || '-' || line, '${owner}', 'p' || n, line, 'بند ' || line, 1000, line
    from generate_series(1, 200) as n, generate_series(1, 200) as line;
    insert into public.con_certificates (
      id, tenant_id, project_id, no, cert_date, retention_pct, lines, gross, vat, retention, net, status)
    select 'c' || n || '-' || no, '${owner}', 'p' || n, no, current_date - 30 * (24 - no), 10, (
        select jsonb_agg(jsonb_build_object('boq_id', 'i' || n || '-' || line, 'code', line, 'description', 'بند ' || line,
          'unit', 'م', 'unit_price', line, 'this_qty', 5))
        from generate_series(1, 60) as line
      ), 9150, 1372.5, 915, 9607.5, case when no < 22 then 'paid' when no < 24 then 'approved' else 'draft' end
    from generate_series(1, 200) as n, generate_series(1, 24) as no;

    insert into public.clinic_doctors (id, tenant_id, name)
    select 'd' || n, '${owner}', 'د. ' || n from generate_series(1, 12) as n;
    insert into public.clinic_services (id, tenant_id, name, price) values ('s', '${owner}', 'كشف', 150);
    insert into public.clinic_patients (id, tenant_id, file_no, name, phone)
    select 'n' || n, '${owner}', 'P-' || lpad(n::text, 6, '0'), 'مريض رقم ' || n, '05' || 10000000 + n
    from generate_series(1, 30000) as n;
    insert into public.clinic_appointments (
      id, tenant_id, patient_id, doctor_id, service_id, patient_name, doctor_name, service_name, appt_date, start_time,
      duration_min, status, price, vat, total)
    select 'a' || n, '${owner}', 'n' || patient, 'd' || 1 + n % 12, 's', 'مريض رقم ' || patient, 'د. ' || 1 + n % 12, 'كشف',
      current_date + 3 - n / 150, lpad((8 + n % 12)::text, 2, '0') || ':00', 15,
      case when n < 600 then 'booked' else 'completed' end, 150, 22.5, 172.5
    from generate_series(1, 100000) as n, lateral (select 1 + n * 7 % 30000) as visit (patient);

    insert into public.re_properties (id, tenant_id, name)
    select 'b' || n, '${owner}', 'عمارة ' || n from generate_series(1, 100) as n;
    insert into public.re_units (id, tenant_id, property_id, unit_no, list_rent)
    select 'u' || n, '${owner}', 'b' || 1 + n % 100, n, 2500 from generate_series(1, 4000) as n;
    insert into public.re_tenants (id, tenant_id, name, phone)
    select 't' || n, '${owner}', 'مستأجر رقم ' || n, '05' || 20000000 + n from generate_series(1, 8000) as n;
    -- Each unit was let for a year, and then for another.
    insert into public.re_leases (
      id, tenant_id, unit_id, renter_id, unit_label, renter_name, start_date, months, end_date, monthly_rent, frequency)
    select 'l' || n, '${owner}', 'u' || 1 + n % 4000, 't' || 1 + n % 8000, 'عمارة · ' || n % 4000, 'مستأجر رقم ' || 1 + n % 8000,
      start, 12, start + 364, 2500, 'monthly'
    from generate_series(1, 10000) as n, lateral (select current_date - n % 360 - 365 * (n / 4000)) as begun (start);
    insert into public.re_installments (
      id, tenant_id, lease_id, unit_label, renter_name, seq, due_date, amount, vat, total, paid_amount, paid_at)
    select 'r' || lease.id || '-' || seq, '${owner}', lease.id, unit_label, renter_name, seq, due, 2500, 0, 2500,
      case when due < current_date - 20 then 2500 else 0 end, case when due < current_date - 20 then due + interval '9 hours' end
    from public.re_leases as lease, generate_series(1, 12) as seq,
      lateral (select (start_date + make_interval(months => seq - 1))::date) as day (due)
    where tenant_id = '${owner}';
    analyze;`,
  )

  const today = new Date().toISOString().slice(0, 10)
  for (const [name, procedure, question] of [
    ['A contract of 200 items and 24 certificates', 'project_contract', { p_project: 'p7' }],
    ['  the board of 200 contracts', 'contracts_board', {}],
    ["A clinic's day among 100,000 appointments", 'clinic_day', { p_day: today }],
    ['  its list', 'appointments_page', { p_day: today }],
    ['  all days', 'appointments_page', {}],
    ['  a patient’s', 'appointments_page', { p_q: 'رقم 777' }],
    ['One of 30,000 patients is found', 'patients_page', { p_q: 'رقم 777' }],
    ['What is due of 120,000 instalments', 'rent_page', {}],
    ['  what is late', 'rent_page', { p_filter: 'overdue' }],
    ['  a renter’s', 'rent_page', { p_filter: 'every', p_q: 'رقم 777' }],
    ['  the dashboard of 10,000 leases', 'realestate_figures', {}],
    ['  the leases', 'leases_page', {}],
    ['  the units that stand empty', 'units_page', { p_sort: 'leased' }],
  ] as const) {
    const times = await timesOf(async () => client.rpc(procedure, question).throwOnError())
    report(name, usualAndLongest(times), 'under 300 ms')
  }

  let count = 0
  const booked = await timesOf(async () => {
    const visit = { patient_id: 'n7', doctor_id: `d${1 + (++count % 12)}`, service_id: 's', start_time: '21:15' }
    const appt_date = new Date(Date.now() + count * 24 * 60 * 60_000).toISOString().slice(0, 10)
    await client
      .rpc('book_appointment', { p_appointment: { ...visit, appt_date, id: `bench ${count}` } })
      .throwOnError()
  })
  report('An appointment is booked', usualAndLongest(booked), 'under 100 ms')
  await backend.close()
}
