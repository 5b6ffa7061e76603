import { expect, test } from 'vitest'
import { ltr } from '../../foundation/text/ltr'
import { alertRow, type HomeAlert } from './alertRows'

const paper = (days: number, key: 'iqama' | 'passport' = 'iqama'): HomeAlert => ({
  ...{ kind: 'doc', key, days, date: '2026-05-01' },
})

test.each<[HomeAlert, object | null]>([
  [paper(15), { title: 'الإقامة تنتهي بعد 15 يومًا', urgent: false }],
  [paper(14), { urgent: true, expired: false }],
  [paper(0), { title: 'الإقامة تنتهي اليوم' }],
  [paper(-3), { title: 'الإقامة منتهية منذ 3 أيام', expired: true }],
  [paper(-3, 'passport'), { title: 'جواز السفر منتهٍ منذ 3 أيام' }],
  [paper(3), { options: { request: { type: 'iqama_card', iqama_expiry: '2026-05-01', note: 'طلب تجديد الإقامة' } } }],
  [
    paper(3, 'passport'),
    { options: { request: { type: 'inquiry', note: 'طلب متابعة تجديد جواز السفر (ينتهي 2026-05-01)' } } },
  ],
  [
    { kind: 'salary', month: '2026-10' },
    { title: 'تم تنزيل راتب أكتوبر 2026', opens: 'pay' },
  ],
  [
    { kind: 'salary', month: '2026-10', awaited: true },
    { title: 'اعتُمد راتب أكتوبر 2026', opens: 'pay' },
  ],
  [{ kind: 'salary', month: '2026-13' }, { title: 'تم تنزيل راتب 2026-13' }],
  [{ kind: 'holiday', name: 'العيد', days: 1, from: '2026-05-02' }, { text: `غدًا · ${ltr('02/05/2026')}` }],
  [{ kind: 'birthday' } as unknown as HomeAlert, null],
])('%j', (alert, expected) => {
  const row = alertRow(alert)
  if (expected) expect(row).toMatchObject(expected)
  else expect(row).toBeNull()
})
