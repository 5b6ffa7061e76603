import { fireEvent, screen, waitFor, within } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { BookingForm } from './BookingForm'

const busy = { doctor_id: 'sami', start_time: '09:00', duration_min: 30, status: 'booked' }
const answers: Record<string, unknown> = {
  patients_page: { rows: [{ id: 'noor', name: 'Noor', file_no: 'P-000001' }] },
  clinic_day: [busy, { ...busy, start_time: '10:00', status: 'cancelled' }],
}
vi.mock('../../foundation/backend/client', () => ({
  supabase: {
    rpc: async (name: string) => ({ data: answers[name] ?? null, error: null }),
  },
}))

const common = { tenant_id: 'company', created_at: '', active: true }
const doctors = ['sami', 'layla'].map(id => ({ ...common, id, name: id, specialty: null }))
const services = [{ ...common, id: 'visit', name: 'Visit', price: 100, duration_min: 30, vat_exempt: false }]

test('a patient gets the first time at which the doctor has nobody else', async () => {
  const onBook = vi.fn().mockResolvedValue({ patient_name: 'Noor', start_time: '09:30' })
  const onClose = vi.fn()
  tenantContext.set({ id: 'company', scoped: true })
  show(<BookingForm {...{ doctors, services }} day="2026-05-03" onBook={onBook} onClose={onClose} />)
  await waitFor(() => expect(field('ap-time').value).toBe('09:30'))
  const free = () => [...field('ap-time').querySelectorAll('option')].filter(({ disabled }) => !disabled).length
  expect(free()).toBe(72 - 3)
  fireEvent.change(field('ap-doctor'), { target: { value: 'layla' } })
  expect([field('ap-time').value, free()]).toEqual(['09:00', 72])
  fireEvent.change(field('ap-doctor'), { target: { value: 'sami' } })
  expect(field('ap-price').textContent).toContain('115.00')

  click('ap-save')
  expect(onBook).not.toHaveBeenCalled()
  fireEvent.focus(field('ap-patient'))
  type('ap-patient', 'noo')
  fireEvent.click(within(await screen.findByRole('listbox')).getByRole('option'))
  click('ap-save')
  await waitFor(() => expect(onClose).toHaveBeenCalled())
  const booking = { patient_id: 'noor', doctor_id: 'sami', service_id: 'visit' }
  expect(onBook).toHaveBeenCalledWith({
    ...{ id: expect.any(String), ...booking, appt_date: '2026-05-03', start_time: '09:30' },
  })
})

test('today, no time is offered that is over', async () => {
  vi.useFakeTimers({ now: new Date('2026-05-03T08:05:00Z'), toFake: ['Date'] })
  tenantContext.set({ id: 'company', scoped: true })
  show(<BookingForm {...{ doctors, services }} day="2026-05-03" onBook={vi.fn()} onClose={vi.fn()} />)
  expect(field('ap-time').value).toBe('11:15')
  vi.useRealTimers()
})
