/*
 * Checks the request form, the letter built from it, and that the migration named to users exists.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { LOCKED_FINANCE_SQL, unlockLetterText, validateUnlockRequest } from './lockedFinance'

test('a request to unlock a section names a responsible person', () => {
  // Fails each check at once: two names instead of three, a title of one character, an ID starting
  // with 3, and no acknowledgement.
  const request = { name: 'سارة أحمد', title: 'م', idNumber: '3123456789' }
  expect(validateUnlockRequest(request)).toEqual(['name', 'title', 'id', 'ack'])
  expect(
    validateUnlockRequest({ name: ' Sara  Ahmad Saleh ', title: 'CFO', idNumber: ' 1123456789 ', ack: true }),
  ).toEqual([])
})

test('the letter says who asks for what, under which wording', () => {
  const requester = { name: 'Sara Ahmad Saleh', title: 'CFO', idNumber: '1123456789', company: 'Noor' }
  const lines = unlockLetterText('coa', requester, 'en').split('\n')
  expect(lines.slice(0, 4)).toEqual([
    'Formal request to unlock: Custom chart of accounts',
    'Company: Noor',
    'Requested by: Sara Ahmad Saleh — CFO — ID/Iqama 1123456789',
    '',
  ])
  // Four heading lines, the risks, a blank line and the disclaimer come first, so the version is
  // at index 7.
  expect(lines[7]).toBe('Letter version: 2026-10-v1')
  expect(unlockLetterText('coa', requester)).toContain('طلب رسمي لفتح: دليل الحسابات المخصص\nالمنشأة: Noor')
  // A name that every object inherits must not pass for a section.
  expect(unlockLetterText('constructor', requester)).toBe('')
})

// The path is relative, so the tests have to run from the folder that holds supabase.
test('the migration that users are told to run is there', () => {
  expect(existsSync(`supabase/migrations/${LOCKED_FINANCE_SQL}`)).toBe(true)
})
