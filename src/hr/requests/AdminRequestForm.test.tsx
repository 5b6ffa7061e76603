import { fireEvent, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { InventoryItem } from '../../foundation/backend/schema'
import { AdminRequestForm } from './AdminRequestForm'

const inventory = [{ id: '1', code: 'OIL', name: 'Engine oil', cost_price: 40 }] as InventoryItem[]
const sara = { id: 's', name: 'Sara', job_title: 'Mechanic' }

function open(props: Partial<Parameters<typeof AdminRequestForm>[0]> = {}) {
  const onSave = vi.fn().mockResolvedValue(null)
  show(<AdminRequestForm requester={sara} inventory={inventory} onSave={onSave} {...props} />)
  return onSave
}

test('an advance needs an amount, a draft of one doesn’t', async () => {
  const onSave = open()
  click('rq-save')
  expect(screen.getByTestId('rq-error')).toBeTruthy()
  expect(onSave).not.toHaveBeenCalled()
  click('rq-draft')
  await waitFor(() => expect(onSave).toHaveBeenCalledOnce())
  expect(onSave).toHaveBeenCalledWith(
    expect.objectContaining({
      type: 'advance',
      status: 'draft',
      amount: 0,
      employee_id: 's',
      requested_by_name: 'Sara',
    }),
  )
})

test('material is found by typing, and a purchase by what it costs', async () => {
  const onSave = open()
  fireEvent.change(field('rq-department'), { target: { value: 'warehouse' } })
  const item = field('rec-line-items-0-item_code')
  fireEvent.focus(item)
  fireEvent.change(item, { target: { value: 'engine' } })
  fireEvent.click(await screen.findByRole('option', { name: /Engine oil/ }))
  type('rec-line-items-0-qty', '3')
  click('rq-save')
  await waitFor(() => expect(onSave).toHaveBeenCalledOnce())
  expect(onSave.mock.lastCall?.[0]).toMatchObject({
    ...{ department: 'warehouse', type: 'material_request', status: 'pending_dept' },
    items: [{ item_code: 'OIL', item_name: 'Engine oil', qty: 3 }],
  })

  fireEvent.change(field('rq-department'), { target: { value: 'finance' } })
  type('rq-purchase-desc-0', 'Chairs')
  type('rq-purchase-price-0', '75.5')
  type('rq-purchase-qty-0', '2')
  await waitFor(() => expect(field('rq-save').disabled).toBe(false))
  click('rq-save')
  await waitFor(() => expect(onSave).toHaveBeenCalledTimes(2))
  expect(onSave.mock.lastCall?.[0]).toMatchObject({ type: 'purchase_request', amount: 151 })
})
