import { afterAll, beforeAll, expect, test } from 'vitest'
import { realPostgres } from '../../../backend/realPostgres'
import { newOwner } from '../../callers'

let db: Awaited<ReturnType<typeof realPostgres>>
beforeAll(async () => {
  db = await realPostgres()
})
afterAll(() => db.close())

test('receptionists who register and book at the same moment give each patient a number, and a doctor one of them', async () => {
  const owner = await newOwner(db)
  await owner.query("insert into clinic_doctors (id, name) values ($1, 'Sami')", [owner.id])
  await owner.query("insert into clinic_services (id, name, price, duration_min) values ($1, 'Visit', 100, 30)", [
    owner.id,
  ])
  const patients = await Promise.all(
    Array.from({ length: 8 }, async (_, at) => {
      const sql = 'insert into clinic_patients (id, name) values ($1, $2) returning id, file_no'
      return (await owner.query<{ id: string; file_no: string }>(sql, [`${at} ${owner.id}`, `N${at}`]))[0]
    }),
  )
  expect(patients.map(({ file_no }) => file_no).sort()).toEqual(patients.map((_, at) => `P-00000${at + 1}`))

  const bookings = await Promise.allSettled(
    patients.map(({ id }, at) =>
      owner.query('select book_appointment($1)', [
        {
          ...{ id: `visit ${id}`, patient_id: id, doctor_id: owner.id, service_id: owner.id, appt_date: '2026-05-03' },
          start_time: at % 2 ? '09:00' : '09:15',
        },
      ]),
    ),
  )
  expect(bookings.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
})
