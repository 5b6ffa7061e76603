import { act, fireEvent, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import { PosPaymentDialog } from './PosPaymentDialog'

function open(total: number, requireCardRef = false, onConfirm = vi.fn()) {
  show(
    <PosPaymentDialog
      total={total}
      busy={false}
      requireCardRef={requireCardRef}
      onClose={vi.fn()}
      onConfirm={onConfirm}
    />,
  )
  return onConfirm
}
const status = () => field('pay-status').textContent?.replace(/[\u2066-\u2069]/g, '')
const enter = (testId: string, repeat = false) => fireEvent.keyDown(field(testId), { key: 'Enter', repeat })

test('Enter alone takes the exact amount in cash', () => {
  const onConfirm = open(12.5)
  expect(document.activeElement).toBe(field('pay-cash'))
  expect(status()).toBe('Change due0.00 SAR')
  // The key that opened the dialog is still held down, or its button was pressed twice.
  enter('pay-cash', true)
  fireEvent.click(field('pay-confirm'), { detail: 2 })
  expect(onConfirm).not.toHaveBeenCalled()
  enter('pay-cash')
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ cashBooked: 12.5, cardBooked: 0, change: 0, method: 'cash', cardRef: '' }),
  )
})

test.each([
  ['too little cash', 'cash', { 'pay-cash': '١٠' }, 'Short by 2.50 SAR'],
  ['an amount below nothing', 'cash', { 'pay-cash': '-5' }, 'Enter a valid amount'],
  ['more on the card than is due', 'split', { 'pay-card': '20' }, 'Card amount exceeds the total'],
  ['a part on the card alone', 'split', { 'pay-card': '10' }, 'Short by 2.50 SAR'],
  ['a card without its reference', 'card', { 'pay-ref': ' ' }, 'Card approval number required.'],
])('says what is missing: %s', (_, mode, entries, text) => {
  const onConfirm = open(12.5, true)
  click(`pay-mode-${mode}`)
  for (const [testId, value] of Object.entries(entries)) type(testId, value)
  expect(status()).toBe(text)
  expect(field('pay-confirm').disabled).toBe(true)
  enter(`pay-mode-${mode}`)
  expect(onConfirm).not.toHaveBeenCalled()
})

test('a split payment books what the card leaves, and hands back the reference', () => {
  const onConfirm = open(12.5, true)
  click('pay-mode-split')
  expect(document.activeElement).toBe(field('pay-card'))
  type('pay-card', '10')
  type('pay-cash', '٥')
  type('pay-ref', ' A-7 ')
  expect(status()).toBe('Change due2.50 SAR')
  click('pay-confirm')
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      cashBooked: 2.5,
      cardBooked: 10,
      tendered: 15,
      change: 2.5,
      method: 'bank',
      cardRef: 'A-7',
    }),
  )
})

test('another way to pay begins without amounts, but keeps the reference', () => {
  const onConfirm = open(12.5)
  click('pay-mode-split')
  type('pay-card', '10')
  type('pay-ref', 'A-7')
  click('pay-mode-cash')
  expect(field('pay-cash').value).toBe('')
  click('pay-confirm')
  expect(onConfirm).toHaveBeenCalledWith(expect.objectContaining({ cashBooked: 12.5, cardRef: '' }))
  click('pay-mode-card')
  expect(field('pay-ref').value).toBe('A-7')
})

test('the likely notes are a press away', () => {
  open(12.5)
  const quick = screen.getAllByTestId(/^quick-/)
  expect(quick.map(button => button.textContent)).toEqual(['Exact', '15', '20', '50', '100', '200'])
  click('quick-50')
  expect(status()).toBe('Change due37.50 SAR')
})

test('however often it is pressed, it pays once; after a refusal it can be pressed again', async () => {
  let refuse = () => {}
  const onConfirm = open(
    12.5,
    false,
    vi.fn(() => new Promise<void>(resolve => (refuse = resolve))),
  )
  type('pay-cash', '20')
  click('pay-confirm')
  click('pay-confirm')
  enter('pay-cash')
  expect(onConfirm).toHaveBeenCalledTimes(1)
  await act(async () => refuse())
  expect(field('pay-cash').value).toBe('20')
  click('pay-confirm')
  expect(onConfirm).toHaveBeenCalledTimes(2)
})
