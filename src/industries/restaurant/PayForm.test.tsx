import { cleanup } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { click, field, show, type } from '../../../tests/screen'
import type { RestOrder } from '../../foundation/backend/schema'
import { PayForm } from './PayForm'

test('ingredients come from where goods lie by now, unless somebody chose another place on this device', async () => {
  const open = (...warehouses: string[]) => {
    cleanup()
    const onPay = vi.fn().mockResolvedValue({ status: 'paid' })
    show(<PayForm order={{ lines: [], total: 0 } as unknown as RestOrder} {...{ warehouses, onPay }} />)
    return onPay
  }
  const onPay = open('Main')
  click('ro-pay-confirm')
  await vi.waitFor(() => expect(onPay).toHaveBeenCalledWith(expect.anything(), 'cash', 'Main'))
  open('Kitchen', 'Main')
  expect(field('ro-wh').value).toBe('Kitchen')
  type('ro-wh', 'Main')
  open('Kitchen', 'Main')
  expect(field('ro-wh').value).toBe('Main')
})
