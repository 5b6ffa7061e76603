import { expect, test } from 'vitest'
import { buyerDataIssues, buyerVatHint, invoiceKind, issueMessage, sellerDataIssues } from './taxDataIssues'

const company = { company_name: 'نور', tax_number: ' 300000000000003 ', address: '1234 شارع العليا، الرياض' }

test.each([
  [{}, []],
  [{ tax_number: '30000000000000' }, ['vat_format']],
  [{ tax_number: '٣٠٠٠٠٠٠٠٠٠٠٠٠٠٣' }, ['vat_format']],
  [{ company_name: ' ', tax_number: null, address: 'الرياض' }, ['name', 'vat_missing', 'address']],
])('a seller with %j lacks %j', (given, issues) => expect(sellerDataIssues({ ...company, ...given })).toEqual(issues))

test.each([
  [{ customer_tax_number: '   ' }, 'simplified', []],
  [{ customer_tax_number: '311111111111113' }, 'standard', ['buyer_name']],
  [{ customer_tax_number: '123', customer_name: 'a' }, 'standard', ['buyer_vat_format']],
])('an invoice with %j is %s and lacks %j', (invoice, kind, issues) => {
  expect([invoiceKind(invoice), buyerDataIssues(invoice)]).toEqual([kind, issues])
})

test.each([
  ['', false],
  [' 311111-111111113', false],
  ['31111111111111', true],
  ['GB123456789', true],
])('of a customer with the tax number "%s" the register says whether invoices refuse it', (typed, refused) => {
  expect(buyerVatHint(typed, 'en') !== '').toBe(refused)
})

test('an issue is told in the language of the document', () => {
  expect(issueMessage('name', 'en')).toBe('Company name is missing in Settings')
  expect(issueMessage('name', 'fr')).toBe('اسم المنشأة غير مُدخل في الإعدادات')
  expect(issueMessage('other')).toBe('other')
})
