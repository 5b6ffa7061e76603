/*
 * Prints one credit note through a faked browser window and checks the HTML that was written to
 * it. The fake hands over a document whose write calls are recorded, so the test reads the page
 * from the first of them. The code, the time, the title, the escaped reason and the amount are
 * looked up in that text. A second case has the browser refuse the window.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { qrSvg } from '../../foundation/tax/qrSvg'
import { zatcaQrValue } from '../../foundation/tax/zatcaQr'
import { printNoteWindow } from './printNote'

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * The creation time is 22:00 UTC on 14 February, which is 01:00 on 15 February in Riyadh, three
 * hours ahead. The printed time therefore shows another day than the stored timestamp.
 */
const note = {
  type: 'credit',
  number: 'CN-1',
  date: '2026-02-15',
  created_at: '2026-02-14T22:00:00.000Z',
  reason: '<b>returned</b>',
  items: [{ id: 'a', description: 'Tea', qty: 1, unit_price: 100 }],
  vat: 15,
  total: 115,
}
const settings = { company_name: 'Noor', tax_number: '310122393500003' }

test('a note is printed with its own code and time', async () => {
  // Only setTimeout is faked, so the delayed printing waits for runAllTimers while promises and
  // the dynamic import go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const write = vi.fn()
  const print = vi.fn()
  const paper = { write, close: vi.fn(), documentElement: document.createElement('html') }
  const opened = { document: paper, focus: vi.fn(), print, closed: false }
  const open = vi.spyOn(window, 'open').mockReturnValue(opened as unknown as Window)

  await printNoteWindow(note, null, settings, 'en')
  vi.runAllTimers()

  expect(open).toHaveBeenCalledWith('', '_blank', 'width=850,height=1100')
  expect(print).toHaveBeenCalledOnce()
  const html: string = write.mock.calls[0][0]
  const timestamp = note.created_at
  // The note has no vat_total, so this value matches only if the printing falls back to its vat of
  // 15.
  const value = zatcaQrValue({
    sellerName: 'Noor',
    vatNumber: settings.tax_number,
    timestamp,
    total: 115,
    vatTotal: 15,
  })
  expect(html).toContain(qrSvg(value, 90))
  expect(html).toContain('2026-02-15 01:00:00 (GMT+3)')
  expect(html).toMatch(/class="title">.*Credit Note.*إشعار دائن/)
  expect(html).toContain('&lt;b&gt;returned&lt;/b&gt;')
  // The note stores its total as a positive 115; the minus sign is put in for the paper.
  expect(html).toContain('-115.00 SAR')
})

test('a refused window is no failure', async () => {
  vi.spyOn(window, 'open').mockReturnValue(null)
  await expect(printNoteWindow(note, null, settings)).resolves.toBeUndefined()
})
