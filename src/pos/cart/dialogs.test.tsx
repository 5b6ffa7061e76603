/*
 * Renders the serial-number picker and the held-sales list with spies as callbacks, then drives
 * them by typing, pressing Enter, scanning and clicking. The checks look at which callback ran and
 * with which unit or sale. pickFrom draws the picker and hands back its spies, while offered reads
 * the drawn units back from the page.
 */
import { act, fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, scan, show, type } from '../../../tests/screen'
import { emptyCart } from '../offlineOutbox/cart'
import { HeldSalesDialog } from './HeldSalesDialog'
import { type OfferedUnit, SerialPickerDialog } from './SerialPickerDialog'

/**
 * By default a TV in stock, which the picker offers; more is spread last, so its fields win over
 * these.
 */
const unit = (serial_no: string, more: Partial<OfferedUnit> = {}): OfferedUnit => ({
  ...{ id: serial_no, serial_no, item_code: 'TV', status: 'in_stock', warranty_months: 12 },
  ...more,
})

function pickFrom(serials: OfferedUnit[], taken: string[] = []) {
  const told = { onPick: vi.fn(), onSkip: vi.fn(), onClose: vi.fn() }
  show(<SerialPickerDialog {...told} item={{ code: 'TV', name: 'TV 55' }} serials={serials} taken={taken} />)
  return told
}
/**
 * Only test ids that begin with serial-SN count, which leaves out serial-search and serial-skip.
 * With no unit drawn this is an empty list, not an error.
 */
const offered = () => screen.queryAllByTestId(/^serial-SN/).map(({ dataset }) => dataset.testid)

test('only units that can be sold are offered', () => {
  // Each of these fails by one condition: SN-3 is sold, SN-4 belongs to another item, and SN-5 is
  // in stock but already taken.
  const others = [unit('SN-3', { status: 'sold' }), unit('SN-4', { item_code: 'PC' }), unit('SN-5')]
  pickFrom([unit('SN-1'), unit('SN-2'), ...others], ['SN-5'])
  expect(offered()).toEqual(['serial-SN-1', 'serial-SN-2'])
})

test.each([
  ['its whole number, though others contain it', 'sn-1', 'SN-1'],
  ['a part that no other has', '22', 'SN-22'],
  ['a part of several', 'SN', undefined],
])('a unit is chosen by %s', (_, text, serial) => {
  const { onPick } = pickFrom([unit('SN-11'), unit('SN-1'), unit('SN-22')])
  type('serial-search', text)
  fireEvent.keyDown(field('serial-search'), { key: 'Enter' })
  // Comparing the whole list of picks also catches a second pick, or one where there should be
  // none: SN is part of all three numbers, so Enter chooses nothing.
  expect(onPick.mock.calls.map(([picked]) => picked.serial_no)).toEqual(serial ? [serial] : [])
})

test('a scan chooses the unit, wherever the focus is', () => {
  const { onPick, onSkip } = pickFrom([unit('SN-1'), unit('SN-2')])
  field('serial-skip').focus()
  scan('SN-2')
  expect(onPick).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ serial_no: 'SN-2' }))
  expect(onSkip).not.toHaveBeenCalled()
})

test('an item without units is sold all the same', () => {
  const { onSkip } = pickFrom([])
  expect(field('pos-serials').textContent).toContain('No serial-numbered units are registered')
  click('serial-skip')
  expect(onSkip).toHaveBeenCalledTimes(1)
})

test('a held sale is called back once, however often it is pressed', async () => {
  // The promise of onRecall stays pending until over is called, so all three presses fall into the
  // time of the first recall.
  let over = () => {}
  const onRecall = vi.fn(() => new Promise<void>(resolve => (over = resolve)))
  const held = ['a', 'b'].map(id => ({ id, at: '14:05', cart: emptyCart() }))
  show(<HeldSalesDialog held={held} onRecall={onRecall} onDrop={vi.fn()} onClose={vi.fn()} />)
  click('held-recall-a')
  click('held-recall-a')
  click('held-recall-b')
  expect(onRecall).toHaveBeenCalledExactlyOnceWith(held[0])
  await act(async () => over())
  expect(field('held-recall-b').disabled).toBe(false)
})
