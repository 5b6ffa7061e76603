import { expect, test } from 'vitest'
import type { PurchaseBill } from '../../foundation/backend/schema'
import { documentSpec } from '../../foundation/paper/printDocument'
import { reportSpecHtml } from '../../foundation/paper/reportHtml'
import { billPaper } from './printPurchaseBill'

test('a bill on paper shows what each line bears of the VAT and of the total', () => {
  const bill = {
    ...{ number: 'PUR-7', date: '2026-03-01', supplier_name: 'نور', payment_method: 'credit', due_date: '2026-04-01' },
    ...{ total: 250, vat_total: 30, currency_code: 'SAR' },
    items: [
      { id: 'a', item_code: '', description: 'ورق', qty: 2, unit_price: 100, tax_rate: 15 },
      { id: 'b', item_code: '', description: 'خبز', qty: 0.125, unit_price: 160, vat_category: 'E' },
    ],
  } as Partial<PurchaseBill> as PurchaseBill
  const html = reportSpecHtml(documentSpec(billPaper(bill, null)))
  const cells = [...html.matchAll(/<td[^>]*>(.*?)<\/td>/g)].map(([, text]) => text)
  expect(cells).toEqual([
    ...['1', 'ورق', '2', '100.00', '15%', '30.00', '230.00'],
    ...['2', 'خبز', '0.125', '160.00', 'معفاة', '0.00', '20.00'],
    ...['', 'الإجمالي (2)', '', '', '', '30.00', '250.00'],
  ])
  for (const part of ['<h1>فاتورة مشتريات</h1>', 'PUR-7', 'آجل', '2026-04-01']) expect(html).toContain(part)
})
