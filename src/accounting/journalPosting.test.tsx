import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { supabase } from '../foundation/backend/client'
import { sharedTables } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { onToast } from '../foundation/kit/toasts'
import { type TextKey, translate } from '../foundation/text/dictionary'
import { postJournalEntry, reverseJournalEntry } from './journalPosting'

const t = (key: TextKey) => translate('en', key)
const { journal_entries, journal_lines } = sharedTables
let told: string[] = []
onToast(({ message }) => told.push(message))

beforeEach(() => {
  told = []
  for (const source of [journal_entries, journal_lines]) vi.spyOn(source.actions, 'refresh').mockResolvedValue()
})
afterEach(() => vi.restoreAllMocks())

function answerWith(message: string | null) {
  const answer = { data: null, error: message === null ? null : { message } }
  return vi.spyOn(supabase, 'rpc').mockImplementation((() => Promise.resolve(answer)) as never)
}

test.each([
  ['Entry is UNBALANCED', 'jr_err_unbalanced'],
  ['duplicate key value violates unique constraint', 'jr_err_dup'],
  ['connection lost', 'jr_err_generic'],
] as const)('a refused posting (%s) is told as %s', async (message, key) => {
  tenantContext.set({ p5a: true })
  answerWith(message)
  expect(await postJournalEntry({ date: '2026-10-01', lines: [] }, t)).toBe(false)
  expect(told).toEqual([`${t('jr_err_post')}: ${t(key)}`])
})

test('an entry is taken back by one that names it', async () => {
  const call = answerWith(null)
  expect(await reverseJournalEntry({ id: 'je-1', memo: '' }, t)).toBe(true)
  expect(call).toHaveBeenCalledWith('reverse_journal_entry', expect.objectContaining({ p_memo: 'Reversal of: je-1' }))
  expect(told).toEqual(['Entry reversed'])
})
