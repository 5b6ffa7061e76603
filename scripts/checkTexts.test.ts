import { expect, test } from 'vitest'
import { textFaults } from './checkTexts'

test('a text that one language lacks or fills differently is found, and a key defined twice', () => {
  const shop = { total: ['{n} من {total}', '{total}, {n}'], due: ['{n} يوم', 'due'], paid: ['مدفوع', ' '] } as const
  expect(textFaults({ shop, office: { total: ['الإجمالي', 'Total'] } })).toEqual([
    'due in shop has other placeholders in Arabic than in English',
    'paid in shop has a text in one language only',
    'total is defined in shop and in office',
  ])
})
