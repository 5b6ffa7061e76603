import { expect, test } from 'vitest'
import type { CashVoucher } from '../../foundation/backend/schema'
import { voucherHtml, voucherQrValue } from './printVoucher'

const voucher = (changes: Partial<CashVoucher> = {}) =>
  ({
    ...{ kind: 'receipt', number: 'RV-000007', date: '2026-03-01T10:00:00', party_name: 'Noor <b>', amount: 1500 },
    ...{ method: 'cash', purpose: 'Deposit', ref: null, party_tax_number: null, status: 'issued', ...changes },
  }) as CashVoucher

/** What can be read on the paper. */
function readable(...[shown, lang]: [CashVoucher, 'ar' | 'en']) {
  const html = voucherHtml(shown, { company_name: 'Navo', tax_number: '3001', logo: 'javascript:x' }, lang)
  return new DOMParser().parseFromString(html, 'text/html').body.textContent?.replace(/\s+/g, ' ') ?? ''
}

test('the code tells which voucher of whom it is, and of how much', () => {
  expect(voucherQrValue(voucher(), { tax_number: '3001' })).toBe('NAVO-VOUCHER|3001|RV-000007|2026-03-01|1500.00')
  expect(voucherQrValue(voucher({ number: null }), null)).toBe('NAVO-VOUCHER|||2026-03-01|1500.00')
})

test('a receipt in Arabic names who paid, and writes the amount out', () => {
  const text = readable(voucher({ ref: 'TRX-1', method: 'bank' }), 'ar')
  for (const part of [
    ...['استلمنا من السيد/السادةNoor <b>', 'تحويل/شيك بنكي — المرجع: TRX-1', 'المبلغ1,500.00 ر.س', 'المسلِّمالمحاسب'],
    'المبلغ كتابةً: ألف وخمسمائة ريال سعودي فقط لا غير',
  ]) {
    expect(text).toContain(part)
  }
  expect(text).not.toContain('ملغى')
})

test('a payment in English that was voided says so, and leaves out what nobody knows', () => {
  const text = readable(voucher({ kind: 'payment', status: 'void', number: null, purpose: '' }), 'en')
  expect(text).toMatch(/VOID.*Payment Voucher.*Voucher No\.—.*Paid toNoor.*MethodCash.*ReceiverAccountant/)
  expect(text).not.toMatch(/Being|Reference|فقط|words/)
})
