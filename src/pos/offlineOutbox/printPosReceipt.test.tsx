import { afterEach, expect, test, vi } from 'vitest'
import { readPosDeviceSettings, savePosDeviceSettings } from '../devices/posDevices'
import { addCartLine, emptyCart, settlePayment } from './cart'
import { buildSale } from './posInvoice'
import { printPosReceipt } from './receiptHtml'

afterEach(() => vi.useRealTimers())

test('a receipt is printed with its code, and with the logo that isn’t stored with it', () => {
  // The print dialog never opens.
  vi.useFakeTimers()
  const item = { id: 'a', code: 'A', name: 'Tea', barcode: null, sale_price: 10, qty: 1 }
  const paid = settlePayment({ total: 11.5, cash: 20 })
  if (!paid.ok) throw new Error(paid.error)
  const { receipt } = buildSale(
    addCartLine(emptyCart(), { ...item, tracking: null, asset_category: null }),
    paid,
    { shift: { id: 's', number: 'SH-1' }, cashier: 'المالك', customers: [], settings: null, numbering: true },
    'key',
  )
  savePosDeviceSettings({ receipt: { paper: '58mm' } })
  printPosReceipt(receipt, { logo: 'https://shop.test/logo.png', lang: 'en' })
  const page = document.querySelector('iframe')?.contentDocument
  expect(page?.querySelector('.qr svg')).toBeTruthy()
  expect(page?.querySelector('img')?.src).toBe('https://shop.test/logo.png')
  expect(page?.querySelector('.about')?.textContent).toContain('Owner')
  expect(receipt.cashier).toBe('المالك')
  expect(page?.querySelector('.total')?.textContent).toBe('Total الإجمالي11.50')
  expect(page?.querySelector('style')?.textContent).toContain('size: 58mm')
  expect(readPosDeviceSettings().receipt).toMatchObject({ paper: '58mm', result: 'command_sent' })
})
