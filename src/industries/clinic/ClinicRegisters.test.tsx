import { act, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { PatientsTab } from './ClinicRegisters'

const server = vi.hoisted(() => ({ next: 'P-000001', addPatient: vi.fn().mockResolvedValue({ id: 'noor' }) }))
vi.mock('./clinicSteps', () => ({
  addPatient: server.addPatient,
  patientPages: async () => ({ rows: [], count: 0, summary: { next: server.next } }),
}))
vi.mock('../frame/sectors', () => ({ useCanEdit: () => true }))

test('a number that a colleague used while the form was open is no fault of whoever only left it there', async () => {
  show(<PatientsTab />)
  await screen.findByTestId('pt-new')
  click('pt-new')
  expect(field('pt-f-file_no').value).toBe('P-000001')
  type('pt-f-name', 'Noor')

  server.next = 'P-000002'
  const aWhileLater = performance.now() + 60_000
  vi.spyOn(performance, 'now').mockReturnValue(aWhileLater)
  await act(async () => window.dispatchEvent(new Event('focus')))
  click('pt-save')
  await waitFor(() => expect(server.addPatient).toHaveBeenCalled())
  expect(server.addPatient.mock.lastCall?.[0]).toMatchObject({ file_no: '', name: 'Noor' })
})
