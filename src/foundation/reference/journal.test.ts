import { expect, test } from 'vitest'
import { journalLineTotals, newJournalEntryId, reversedEntryIds } from './journal'

test('journal sums are exact', () => {
  expect(journalLineTotals([{ debit: 0.1 }, { debit: '0.2', credit: 'x' }])).toEqual({ debit: 0.3, credit: 0 })
  expect([...reversedEntryIds([{ reversal_of: 'je-1' }, { reversal_of: null }, { reversal_of: '' }])]).toEqual(['je-1'])
  const ids = Array.from({ length: 50 }, newJournalEntryId)
  expect(ids[0]).toMatch(/^je-[0-9a-z]+-[0-9a-z]{6}$/)
  expect(new Set(ids).size).toBe(50)
})
