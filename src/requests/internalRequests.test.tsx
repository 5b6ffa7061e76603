/*
 * Checks that a final approval which takes more material than there is names the items that fell
 * short, with the server's answer mocked.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { supabase } from '../foundation/backend/client'
import type { HrRequest } from '../foundation/backend/schema'
import { sharedTables } from '../foundation/backend/sharedTables'
import { onToast } from '../foundation/kit/notices/toasts'
import { storeLang } from '../foundation/text/language'
import { approveRequestFinal } from './internalRequests'

afterEach(() => vi.restoreAllMocks())

test('whoever approves material hears of what the shelf didn’t have', async () => {
  // The message is worded in the stored language, and the pattern below expects English.
  storeLang('en')
  const told: string[] = []
  const stop = onToast(({ message }) => told.push(message))
  const request = { id: 'r', type: 'material_request' } as HrRequest
  // Cement at -2.5 is below zero and has to be named; Sand at exactly 0 is not.
  const items = [
    { id: 'a', name: 'Cement', qty: -2.5 },
    { id: 'b', name: 'Sand', qty: 0 },
  ]
  // Runs the change directly, so the result is what the callback itself returns.
  vi.spyOn(sharedTables.hr_requests.actions, 'changeRow').mockImplementation(change => change())
  vi.spyOn(supabase, 'rpc').mockResolvedValue({
    data: { document: request, movements: [], items },
    error: null,
  } as never)
  expect(await approveRequestFinal(request, 'Owner')).toMatchObject({ id: 'r' })
  // From the first words to the end no capital S is allowed, so a mention of Sand would fail the
  // match.
  expect(told).toEqual([expect.stringMatching(/^There was not enough in stock[^S]*Cement[^S]*-2.5[^S]*$/)])
  stop()
})
