import { expect, test } from 'vitest'
import { blankDatesToNull, saveErrorText } from './saveMessages'

test('a cleared date is saved as no date, other fields as they are', () => {
  const cleared = { date: '', due_date: '', date_from: '', paid_at: '', id_expiry: '', contract_end: '' }
  const kept = { notes: '', update: '', updated_at: '2026-01-05', qty: 0 }
  const saved = blankDatesToNull({ ...cleared, ...kept })
  expect(saved).toEqual({ ...kept, ...Object.fromEntries(Object.keys(cleared).map(name => [name, null])) })
})

test('a known refusal is told in words, any other as the server put it', () => {
  expect(saveErrorText('P0001: branch_not_in_tenant (invoices)')).toBe('الفرع المختار غير صالح.')
  expect(saveErrorText('duplicate key value')).toBe('duplicate key value')
})
