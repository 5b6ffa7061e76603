import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { BookedPayment } from '../payroll/payrollLines'
import { TransferConfirmation } from './TransferConfirmation'

const sent = vi.fn()
vi.mock('../../foundation/backend/client', () => ({
  supabase: {
    rpc: async (_: string, { p_transfer }: { p_transfer: object }) => {
      sent(p_transfer)
      return { error: null }
    },
  },
}))

test.each<[string, number, boolean, string, string[]]>([
  ['as much as the file is proposed as this transfer', 7000, false, 'yes', ['sum']],
  ['half of it can be, or have left before', 3500, false, '', []],
  ['what wasn’t it the first time is no part of it once the statement is there', 7000, true, 'no', []],
])('of money that the books have %s', async (_, amount, isRecorded, proposed, booked_as) => {
  const booked: BookedPayment[] = [{ id: 'sum', by: 'PV-1', method: 'bank', date: '2026-03-20', amount }]
  show(
    <TransferConfirmation
      run={{ id: 'run' } as Parameters<typeof TransferConfirmation>[0]['run']}
      {...{ booked, bankKey: 'rajhi', actor: '' }}
      recorded={isRecorded ? { transferred_on: '2026-03-20', bank_ref: 'B-1' } : undefined}
      sentOn={() => ({ lines: [], total: 7000 })}
      {...{ onBack: vi.fn(), onRecorded: vi.fn(), onChanged: async () => {} }}
    />,
  )
  expect(field('transfer-booked-PV-1').value).toBe(proposed)
  if (!proposed) type('transfer-booked-PV-1', 'no')
  type('transfer-ref', 'B-1')
  click('transfer-save')
  await vi.waitFor(() => expect(sent).toHaveBeenLastCalledWith(expect.objectContaining({ booked_as })))
})

test('somebody whose pay came back can still be marked once he was paid by a voucher', async () => {
  const carim = { id: '2000000003', called: 'Carim', net: 5000, iban: 'SA0380000000608010167519' }
  const hani = { id: '2000000008', called: 'Hani', net: 1800, iban: '' }
  const sentOn = (date: string) => ({ lines: date < '2026-10-05' ? [carim, hani] : [], total: 6800 })
  show(
    <TransferConfirmation
      run={{ id: 'run' } as Parameters<typeof TransferConfirmation>[0]['run']}
      sentOn={sentOn as Parameters<typeof TransferConfirmation>[0]['sentOn']}
      recorded={{ transferred_on: '2026-10-01', bank_ref: 'B-2' }}
      {...{ booked: [], bankKey: 'rajhi', actor: '', onBack: vi.fn(), onRecorded: vi.fn(), onChanged: async () => {} }}
    />,
  )
  expect(field('transfer-debited').required).toBe(false)
  click('transfer-rej-2000000003')
  // What it took of such a file only the statement says, and the next record is about Carim alone.
  expect(field('transfer-debited').required).toBe(true)
  // Hani, who has no account, was in no file.
  type('transfer-debited', '5000')
  expect(field('transfer-result').textContent).toContain('Reconciled with returns')
  click('transfer-save')
  const told = { transferred_on: '2026-10-01', bank_ref: 'B-2', rejected: ['2000000003'] }
  await vi.waitFor(() => expect(sent).toHaveBeenLastCalledWith(expect.objectContaining(told)))
})
