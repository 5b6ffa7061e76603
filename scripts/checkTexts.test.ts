/*
 * Tries the checks of texts on small made-up dictionaries and files, where each text is a pair of
 * Arabic and English.
 */
import { expect, test } from 'vitest'
import { earlyTexts, textFaults } from './checkTexts'

test('a text that one language lacks or fills differently is found, and a key defined twice', () => {
  // Placeholders in another order, as in total, are no fault, nor is the plain {n} in English
  // beside the four counted forms of days. A text of spaces counts as lacking.
  const shop = {
    total: ['{n} من {total}', '{total}, {n}'],
    due: ['{n} يوم', 'due'],
    paid: ['مدفوع', ' '],
    days: ['{n:يوم|يومان|# أيام|# يوم}', '{n}'],
    hours: ['{n:ساعة|# ساعات}', '{n:# hour|# hours}'],
  } as const
  expect(textFaults({ shop, office: { total: ['الإجمالي', 'Total'] } })).toEqual([
    'due in shop has other placeholders in Arabic than in English',
    'paid in shop has a text in one language only',
    'hours in shop needs two forms of a count in English, and four or five in Arabic',
    'total is defined in shop and in office',
  ])
})

test('the frame says nothing that comes with the modules, also by what it imports', () => {
  // Of the screens loaded later, the one behind moduleScreen may use texts of modules and the one
  // behind lazyScreen may not. The frame's plain import of the bell is followed, but the bell's
  // type import isn't. The word menu passes because the texts given hold only overdue.
  const files = {
    'src/shell/root/frame.tsx': `import { Bell } from '../../kit/bell'\nmoduleScreen(() => import('../../sales/list'))\nt('menu')`,
    'src/shell/hub/home.tsx': `lazyScreen(\n  () => import('../../requests/card'), 'Card')`,
    'src/requests/card.tsx': `t('overdue')`,
    'src/kit/bell.tsx': `import type { Row } from '../sales/rows'\nt(late ? 'overdue' : 'menu')`,
    'src/sales/list.tsx': `t('overdue')`,
    'src/sales/rows.ts': `t('overdue')`,
    'src/shell/root/names.ts': `import { translate } from '../../foundation/text/dictionary'`,
    'src/foundation/text/dictionary.ts': '',
    'src/shell/modules/hub.tsx': `t('overdue')`,
  }
  expect(earlyTexts(new Map(Object.entries(files)), { overdue: ['متأخر', 'Overdue'] })).toEqual([
    'src/shell/root/names.ts brings the texts of all modules along with the frame',
    'src/kit/bell.tsx says overdue before the texts of modules are there',
    'src/requests/card.tsx says overdue before the texts of modules are there',
  ])
})
