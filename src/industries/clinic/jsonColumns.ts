import type { Appointment, Patient } from '../../foundation/backend/schema'

/** A visit as it is booked; what it costs says the server. */
export type Booking = Pick<Appointment, 'id' | 'patient_id' | 'doctor_id' | 'service_id' | 'appt_date' | 'start_time'>

declare module '../../foundation/backend/jsonColumns' {
  interface JsonColumns {
    'book_appointment.p_appointment': Booking
    appointments_page: { rows: Appointment[]; count: number }
    /** `next` is the file number of the next patient. */
    patients_page: { rows: Patient[]; count: number; summary: { next: string } }
  }
}
