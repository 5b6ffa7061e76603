import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { Appointment, Patient } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { createTableSource } from '../../foundation/backend/tableSource'
import { tellFailure } from '../../foundation/forms/saveMessages'
import type { ListQuestion } from '../../foundation/lists/pages/useRegisterPages'
import type { Booking } from './jsonColumns'

const byName = { orderBy: 'name', ascending: true } as const

export const doctorTable = createTableSource('clinic_doctors', { ...byName, requirePhase: 't:clinic_doctors' })
export const serviceTable = createTableSource('clinic_services', { ...byName, requirePhase: 't:clinic_services' })

/** Writes patients. They are read in pages. */
export const {
  insertRow: addPatient,
  updateRow: changePatient,
  deleteRow: deletePatient,
} = createTableSource('clinic_patients').actions

export const patientPages = pagesOf('patients_page', (question: ListQuestion) => question)

export const patientName = ({ name, file_no }: Patient): string => `${name} (${file_no})`

/** The appointments of a day, or all. */
export const appointmentPages = (day: string) =>
  pagesOf('appointments_page', (question: ListQuestion) => ({ ...question, p_day: day || null }))

/** Null when it wasn't booked, which the user was told. */
export async function bookAppointment(booking: Booking): Promise<Appointment | null> {
  const { data, error } = await untilAnswered(() => supabase.rpc('book_appointment', { p_appointment: booking }))
  if (error) tellFailure(error)
  return data
}

export async function moveAppointment(
  { id }: Appointment,
  status: Appointment['status'],
  method: Appointment['payment_method'] = null,
): Promise<Appointment | null> {
  const { data, error } = await untilAnswered(() =>
    supabase.rpc('move_appointment', { p_id: id, p_status: status, p_method: method }),
  )
  if (error) tellFailure(error)
  return data
}

export async function deleteAppointment({ id }: Appointment): Promise<boolean> {
  const { error } = await untilAnswered(() => supabase.rpc('delete_appointment', { p_id: id }))
  if (error) tellFailure(error)
  return !error
}
