import type { Appointment, ClinicService } from '../../foundation/backend/schema'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { VAT_FRACTION } from '../../foundation/tax/vatRate'
import { num } from '../../foundation/text/numbers'

const [FIRST, LAST, STEP] = [6 * 60, 24 * 60, 15]

export function timeToMinutes(time: string): number {
  const [hours, minutes] = time.split(':').map(Number)
  return hours * 60 + minutes
}

export const minutesToTime = (minutes: number): string =>
  [Math.floor(minutes / 60), minutes % 60].map(part => String(part).padStart(2, '0')).join(':')

/** When a visit can begin: every quarter of an hour from six in the morning to midnight. */
export const CLINIC_TIME_SLOTS = Array.from({ length: (LAST - FIRST) / STEP }, (_, at) =>
  minutesToTime(FIRST + at * STEP),
)

/** What a visit will cost; the server works it out again when it is booked. */
export function visitPrice({ price, vat_exempt }: Pick<ClinicService, 'price' | 'vat_exempt'>) {
  const net = toHalalas(price)
  const vat = vat_exempt ? 0 : toHalalas(fromHalalas(net) * VAT_FRACTION)
  return { price: fromHalalas(net), vat: fromHalalas(vat), total: fromHalalas(net + vat) }
}

/** Whether the patient is still to come, or is being seen. Only then the doctor's time is taken. */
export const isOpenAppointment = ({ status }: Pick<Appointment, 'status'>) =>
  status === 'booked' || status === 'arrived'

type Slot = Pick<Appointment, 'doctor_id' | 'start_time' | 'duration_min'>

/** The appointment of a day at which the doctor has no time for another one. */
export function findSlotClash<Booked extends Slot & Pick<Appointment, 'status'>>(
  day: readonly Booked[],
  { doctor_id, start_time, duration_min }: Slot,
): Booked | undefined {
  const start = timeToMinutes(start_time)
  return day.find(other => {
    const begun = timeToMinutes(other.start_time)
    return (
      isOpenAppointment(other) &&
      other.doctor_id === doctor_id &&
      begun < start + duration_min &&
      start < begun + other.duration_min
    )
  })
}

/** What happens on a day, from all of its appointments in the order of their time. */
export function clinicDayFigures(day: readonly Appointment[]) {
  const having = (...wanted: Appointment['status'][]) => day.filter(({ status }) => wanted.includes(status))
  const agenda = having('booked', 'arrived')
  const patients = new Map<string, number>()
  for (const { doctor_name, doctor_id } of agenda) {
    const doctor = doctor_name || doctor_id
    patients.set(doctor, (patients.get(doctor) ?? 0) + 1)
  }
  return {
    total: [...day],
    booked: having('booked'),
    arrived: having('arrived'),
    completed: having('completed'),
    noShow: having('no_show'),
    /** Before VAT. */
    revenue: fromHalalas(having('completed').reduce((sum, { price }) => sum + toHalalas(num(price)), 0)),
    byDoctor: [...patients].map(([name, count]) => ({ name, count })).sort((a, b) => b.count - a.count),
    agenda,
  }
}
