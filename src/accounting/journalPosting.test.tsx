import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { supabase } from '../foundation/backend/client'
import { tenantContext } from '../foundation/backend/tenantContext'
import { onToast } from '../foundation/kit/notices/toasts'
import { type TextKey, translate } from '../foundation/text/dictionary'
import { storeLang } from '../foundation/text/language'
import { postJournalEntry, reverseJournalEntry } from './journalPosting'

const t = (key: TextKey) => translate('en', key)
let told: string[] = []
onToast(({ message }) => told.push(message))

beforeEach(() => {
  storeLang('en')
  told = []
})
afterEach(() => vi.restoreAllMocks())

function answerWith(message: string | null) {
  const answer = { data: null, error: message === null ? null : { message, code: 'P0001' } }
  return vi.spyOn(supabase, 'rpc').mockImplementation((() => Promise.resolve(answer)) as never)
}

test.each([
  ['Entry is UNBALANCED', t('jr_err_unbalanced')],
  ['duplicate key value violates unique constraint', t('jr_err_dup')],
  ['period_locked 2026-03-31', /closed through .*2026-03-31/],
  ['unknown_account', /accounts \(3150\) isn’t in the chart/],
  ['something else', t('jr_err_generic')],
])('a refused posting (%s) is told', async (message, text) => {
  tenantContext.set({ p5a: true })
  answerWith(message)
  const entry = { date: '2026-10-01', lines: [{ account: '3150', debit: 5, credit: 0 }] }
  expect(await postJournalEntry(entry, t)).toBe(false)
  expect(await postJournalEntry({ ...entry, source: 'stakeholder', source_id: 's' }, t)).toBe(false)
  expect(told).toEqual([
    expect.stringMatching(text),
    expect.stringMatching(`^${t('jr_err_post').replace(/[()]/g, '.')}: `),
  ])
})

test('an entry is taken back by one that names it', async () => {
  const call = answerWith(null)
  expect(await reverseJournalEntry({ id: 'je-1', memo: '' }, t)).toBe(true)
  expect(call).toHaveBeenCalledWith('reverse_journal_entry', expect.objectContaining({ p_memo: 'je-1' }))
  expect(told).toEqual(['Entry reversed'])
})
