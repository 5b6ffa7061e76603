import { expect, test } from 'vitest'
import { lookedUpKeys, textFaults } from './checkTexts'

test('a text that one language lacks or fills differently is found, and a key defined twice', () => {
  const shop = { total: ['{n} من {total}', '{total}, {n}'], due: ['{n} يوم', 'due'], paid: ['مدفوع', ' '] } as const
  expect(textFaults({ shop, office: { total: ['الإجمالي', 'Total'] } })).toEqual([
    'due in shop has other placeholders in Arabic than in English',
    'paid in shop has a text in one language only',
    'total is defined in shop and in office',
  ])
})

test.each([
  [`<b>{kit.t('save')}</b>`, ['save']],
  [`t(status === 'sent' ? 'qt_sent' : 'qt_draft')`, ['qt_sent', 'qt_draft']],
  ['t(`st_` + status) + format("x") + split(\'a\')', []],
  ["t(\n  'multi_line',\n)", ['multi_line']],
])('%s looks up %j', (code, keys) => expect(lookedUpKeys(code)).toEqual(keys))
