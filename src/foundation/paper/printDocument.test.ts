import { expect, test } from 'vitest'
import { documentSpec } from './printDocument'

const voucher = {
  ...{
    title: 'مصروف جديد',
    docNumber: '7',
    date: '2026-03-01',
    partyLabel: 'المورد',
    settings: { company_name: 'نور' },
  },
  columns: [{ key: 'net', label: 'قبل الضريبة' }],
  rows: [{ net: '100.00' }],
}

test('a document names its kind, its other party and what is due', () => {
  const spec = documentSpec({
    ...voucher,
    docKind: 'سند صرف',
    total: 'الإجمالي: 115.00 SAR',
    extraRows: [['الحالة', 'مدفوع']],
  })
  expect(spec).toMatchObject({
    title: 'سند صرف — مصروف جديد',
    lang: 'ar',
    kpis: [{ label: 'الإجمالي', value: '115.00 SAR' }],
  })
  expect(spec.parties?.map(({ rows }) => rows)).toEqual([
    [['المورد', '-']],
    [
      ['رقم المستند', '7'],
      ['التاريخ', '2026-03-01'],
      ['النوع', 'سند صرف'],
      ['الحالة', 'مدفوع'],
    ],
  ])
  expect(documentSpec({ ...voucher, partyName: 'سارة' })).toMatchObject({ title: voucher.title, kpis: [] })
})
