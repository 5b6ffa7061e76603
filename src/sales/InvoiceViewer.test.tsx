import { render, screen } from '@testing-library/react'
import { beforeEach, expect, test } from 'vitest'
import type { SalesInvoice } from '../foundation/backend/schema'
import { APP_DICTIONARY } from '../foundation/text/dictionary'
import { LanguageProvider } from '../foundation/text/LanguageProvider'
import { storeLang } from '../foundation/text/language'
import { InvoiceViewer } from './InvoiceViewer'

const invoice = (fields: Partial<SalesInvoice> = {}) =>
  ({
    id: 'i',
    number: 'INV-1',
    date: '2026-02-14',
    created_at: '2026-02-14T09:30:00Z',
    customer_name: 'Noor',
    items: [{ id: 'a', item_code: 'A1', description: 'Tea', qty: 1, unit_price: 100 }],
    subtotal: 100,
    vat_total: 15,
    total: 115,
    status: 'active',
    ...fields,
  }) as SalesInvoice

function view(shown: SalesInvoice) {
  render(
    <LanguageProvider dictionary={APP_DICTIONARY}>
      <InvoiceViewer invoice={shown} settings={null} onClose={() => {}} />
    </LanguageProvider>,
  )
}

beforeEach(() => {
  storeLang('en')
  localStorage.removeItem('navo.print.layout.invoice')
})

test.each([
  ['a simplified invoice prints on rolls', {}, 'thermal80', 6],
  ['a standard invoice does not', { customer_tax_number: '311111111111113' }, 'classic', 4],
])('%s', (_, fields, layout, count) => {
  localStorage.setItem('navo.print.layout.invoice', 'thermal80')
  view(invoice(fields))
  const picker = screen.getByTestId<HTMLSelectElement>('layout-invoice')
  expect([picker.value, picker.options.length]).toEqual([layout, count])
})
