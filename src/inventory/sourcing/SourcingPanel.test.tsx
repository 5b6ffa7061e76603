import { fireEvent, screen, within } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { InventoryItem, PurchaseRequisition, Rfq, RfqQuote } from '../../foundation/backend/schema'
import type { PurchaseLine } from '../jsonColumns'
import { SourcingPanel } from './SourcingPanel'

const line = (id: string, qty: number, unit_price = 0): PurchaseLine => ({
  ...{ id, item_code: '', description: `Goods ${id}`, qty, unit_price, tax_rate: 15 },
})
const requisition = (status: string) =>
  ({ id: status, number: `PR-${status}`, status, lines: [line('a', 2), line('b', 1)] }) as PurchaseRequisition
const rfq = (changes: Partial<Rfq> = {}) =>
  ({ id: 'rfq', number: 'RFQ-1', requisition_id: 'rfq', status: 'open', ...changes }) as Rfq
const quote = (id: string, total: number, price: number) =>
  ({ id, rfq_id: 'rfq', supplier_name: id, total, lines: [line('a', 2, 1), line('b', 1, price)] }) as RfqQuote

function open(props: Partial<Parameters<typeof SourcingPanel>[0]> = {}) {
  const steps = {
    saveRequisition: vi.fn().mockResolvedValue({ number: 'PR-1' }),
    approveRequisition: vi.fn().mockResolvedValue({}),
    createRfq: vi.fn().mockResolvedValue({}),
    deleteRequisition: vi.fn().mockResolvedValue(true),
    saveQuote: vi.fn().mockResolvedValue({ supplier_name: 'Noor' }),
    awardQuote: vi.fn().mockResolvedValue({}),
  }
  show(
    <SourcingPanel
      {...{ ready: true, requisitions: [], rfqs: [], quotes: [], org: null, items: [], suppliers: [], steps }}
      {...{ canApprove: true, requesterName: 'Sara', department: '' }}
      {...props}
    />,
  )
  return steps
}

test('what is asked for names the item that it means, and leaves out blank lines', async () => {
  const paper = { id: 'i1', code: 'A4', name: 'Paper' } as InventoryItem
  const { saveRequisition } = open({ items: [paper] })
  click('pr-new')
  click('pr-add-line')
  click('pr-save')
  expect((await screen.findByTestId('pr-error')).textContent).toMatch(/fill in.*(item|description)/i)
  const [first] = screen.getAllByTestId('pr-line-desc')
  fireEvent.change(first, { target: { value: 'pap' } })
  fireEvent.click(screen.getByRole('option'))
  click('pr-save')
  await vi.waitFor(() => expect(screen.queryByTestId('pr-form')).toBeNull())
  expect(saveRequisition.mock.calls).toMatchObject([
    [{ requester_name: 'Sara', department: null, lines: [{ item_code: 'A4', description: 'Paper', qty: 1 }] }],
  ])
})

test.each([
  ['an approver', true, ['pr-approve', 'pr-delete', 'pr-rfq'], 2],
  ['a buyer', false, ['pr-delete', 'pr-rfq'], 0],
])('%s is offered the steps that he may take', (_, canApprove, offered, awards) => {
  open({
    canApprove,
    requisitions: ['draft', 'approved', 'rfq', 'ordered'].map(requisition),
    rfqs: [rfq()],
    quotes: [quote('cheap', 1, 0), quote('whole', 9, 5), quote('whole', 90, 50)],
  })
  const buttons = screen.getAllByTestId('pr-row').flatMap(row => within(row).queryAllByRole('button'))
  expect(buttons.map(button => button.dataset.testid)).toEqual(offered)
  // What a supplier asked before counts no more.
  expect(within(screen.getByTestId('rfq-row')).getByText('2')).toBeTruthy()
  click('rfq-compare')
  expect(screen.getAllByTestId('quote-row')[0].textContent).toMatch(/whole.*Best/)
  expect(screen.queryAllByTestId('quote-award')).toHaveLength(awards)
})

test('what a quote has no price for is named before an order leaves it out', async () => {
  const { awardQuote } = open({ requisitions: [requisition('rfq')], rfqs: [rfq()], quotes: [quote('cheap', 1, 0)] })
  click('rfq-compare')
  click('quote-award')
  expect(awardQuote).not.toHaveBeenCalled()
  expect(screen.getByText(/leaves out what this quote has no price for: Goods b\. /)).toBeTruthy()
  click('quote-award-sure')
  await vi.waitFor(() => expect(awardQuote).toHaveBeenCalledOnce())
})

test('an awarded request takes neither quotes nor another award', () => {
  open({
    requisitions: [requisition('rfq')],
    rfqs: [rfq({ status: 'awarded', awarded_quote_id: 'a' })],
    quotes: [quote('a', 1, 1), quote('b', 1, 1)],
  })
  expect(screen.queryByTestId('rfq-add-quote')).toBeNull()
  click('rfq-compare')
  expect(screen.queryByTestId('quote-award')).toBeNull()
  expect(screen.getAllByTestId('quote-row').map(row => /Awarded/.test(row.textContent ?? ''))).toEqual([true, false])
})

test('a quote needs one price, and shows what it comes to', async () => {
  const { saveQuote } = open({ requisitions: [requisition('rfq')], rfqs: [rfq()] })
  click('rfq-add-quote')
  type('quote-supplier', ' Noor ')
  click('quote-save')
  await screen.findByTestId('quote-error')
  fireEvent.change(screen.getAllByTestId('quote-price')[0], { target: { value: '100' } })
  expect(field('quote-total').textContent).toContain('230.00')
  click('quote-save')
  await vi.waitFor(() => expect(screen.queryByTestId('quote-form')).toBeNull())
  expect(saveQuote.mock.calls).toMatchObject([
    [{ rfq_id: 'rfq', supplier_name: 'Noor', delivery_days: null, lines: [{ unit_price: 100 }, { unit_price: 0 }] }],
  ])
})
