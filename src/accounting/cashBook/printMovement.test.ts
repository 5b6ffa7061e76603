import { expect, test } from 'vitest'
import { documentSpec } from '../../foundation/paper/printDocument'
import type { CashBookRow } from './cashBook'
import { movementPaper } from './printMovement'

const ID = '5f0c2b1e-9d3a-4a55-8f1e-2b7c9d0e1f23'
const row = (changes: Partial<CashBookRow>): CashBookRow => ({
  ...{ id: ID, created_at: '', date: '2026-03-01', description: 'Tea', amount: 100, method: 'cash', ref: '' },
  ...{ terminal: null, reconciled: false, statement_line: null, balance: 0 },
  ...{ party_kind: null, party_id: null, party_name: null, document_kind: null, document_id: null, account: null },
  ...{ difference: null, advances: null, corrected: null, goes_back: false },
  ...changes,
})
const paper = (changes: Partial<CashBookRow>) => documentSpec(movementPaper(row(changes), null))

test.each<[string, Partial<CashBookRow>, string, string]>([
  ['a sale', { document_kind: 'invoices' }, 'قبض — فاتورة مبيعات', '5f0c2b1e'],
  ['an expense', { document_kind: 'expenses', amount: -5 }, 'صرف — مصروف', '5f0c2b1e'],
  ['a payment by a customer', { party_kind: 'customer' }, 'قبض — تحصيل من عميل', '5f0c2b1e'],
  [
    'the cheque of a supplier',
    { document_kind: 'cheques', party_kind: 'supplier', amount: -5 },
    'صرف — سداد لمورد',
    '5f0c2b1e',
  ],
  ['the payout of a store', { document_kind: 'ecom_settlements' }, 'قبض — متجر إلكتروني', '5f0c2b1e'],
  [
    'what a partner takes out',
    { document_kind: 'journal_entries', party_kind: 'partner', amount: -5 },
    'صرف — حساب صاحب مصلحة',
    '5f0c2b1e',
  ],
  ['a voucher', { document_kind: 'cash_vouchers', amount: -5, ref: 'PV-000002' }, 'سند صرف', 'PV-000002'],
  ['money that nothing speaks for', {}, 'سند قبض — حركة يدوية', '5f0c2b1e'],
])('%s is printed as one, with its number', (_, changes, title, docNo) => {
  expect(paper(changes)).toMatchObject({ title, docNo })
})

test('rows of one bank statement have numbers of their own, and the id of a custody is shown nowhere', () => {
  const numbers = ['1 2026-03-01 5.00', '2 2026-03-01 5.00'].map(line => paper({ id: `bank ${ID} ${line}` }).docNo)
  expect(new Set(numbers).size).toBe(2)
  const custody = paper({ document_kind: 'petty_cash_custodies', document_id: ID, ref: ID })
  expect(JSON.stringify(custody)).not.toContain(ID)
})
