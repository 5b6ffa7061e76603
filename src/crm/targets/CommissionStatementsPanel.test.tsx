/*
 * Prints the commission statements of a chosen month and reads the month back from the printed
 * page.
 */
import { act } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, show, type } from '../../../tests/screen'
import { supabase } from '../../foundation/backend/client'
import { CommissionStatementsPanel } from './CommissionStatementsPanel'

test('paper says of which month the statements are', async () => {
  // Every call of a server function answers 0, so nothing waits to be drafted.
  vi.spyOn(supabase, 'rpc').mockResolvedValue({ data: 0 } as never)
  // The window of a real iframe stands in for the print window, so its document can be searched
  // afterwards.
  const opened = document.body.appendChild(document.createElement('iframe')).contentWindow
  vi.spyOn(window, 'open').mockReturnValue(opened)
  show(<CommissionStatementsPanel canEdit isMe={() => false} user="Sara" />)
  type('commissions-month', '2026-04')
  // Awaited so that the work the click starts is done before the page is read.
  await act(async () => click('commissions-print'))
  expect(opened!.document.querySelector('.flt')?.textContent).toContain('Month: 2026-04')
})
