import { expect, test } from 'vitest'
import type { DebtAccount } from './openingLines'
import { debtSheet, debtsIn } from './pastedDebts'

const sheet = (...rows: string[]) => rows.map(row => row.replaceAll(' | ', '\t')).join('\r\n')

/** What is read of a sheet by the columns that are proposed. */
function read(text: string, account: `${DebtAccount}` = '1100') {
  const pasted = debtSheet(text, account)
  if (!pasted) return null
  const { debts, unread } = debtsIn(pasted, pasted.amounts[0])
  return {
    debts: debts.map(({ name, amount }) => `${name} ${amount}`),
    unread: unread.map(({ line, text }) => `${line}: ${text}`),
  }
}

const list = [
  'أرصدة العملاء 31/12/2025 |  |  |  |  | ',
  ' |  |  |  |  | ',
  'م | العميل | المدينة | الجوال | مدين | دائن',
  '1 | مؤسسة النور | الرياض | 0501234567 | 1,200.50 | 200.00',
  '2 | هدى | جدة | 501234567 |  | 20',
  '3 | سالم | جدة | +966 50 123 4567 | - | -',
  '4 | Noor 2000 | مكة | 0501234567 | 300 | 0',
  'الإجمالي |  |  |  | 1,500.50 | 220.00',
]

test.each<[string, string[], string[]]>([
  ['debit less credit', list, ['مؤسسة النور 1000.5', 'هدى -20', 'Noor 2000 300']],
  [
    'the balance, whatever stands beside it',
    [
      'No | Customer | Opening balance | Debit | Credit | Balance | Credit limit',
      '1 | Noor | 5 | 100 | 40 | 65 | 5000',
      '2 | Total Energies | 0 | 7 | 0 | 7 | 5000',
      ' | Total |  |  |  | 72 | ',
    ],
    ['Noor 65', 'Total Energies 7'],
  ],
  [
    'the one column that numbers nobody',
    ['1 | C-001 | Noor | 7 | 0501234567', '2 | C-002 | Huda |  | 0501234567', '3 | C-003 | Ali | 9 | 0501234567'],
    ['Noor 7', 'Ali 9'],
  ],
  [
    'a balance on either side',
    ['الاسم | رصيد مدين | رصيد دائن', 'Noor | 100 | ', 'Huda |  | 30'],
    ['Noor 100', 'Huda -30'],
  ],
  [
    'two rows of headings',
    ['Customer | Balance | ', ' | Debit | Credit', 'Noor | 100 | ', 'Huda |  | 30'],
    ['Noor 100', 'Huda -30'],
  ],
  ['a name that holds a line break', ['"Noor', 'Trading" | 5', 'Huda | 6'], ['Noor Trading 5', 'Huda 6']],
  ['one line alone', ['Noor | 5'], ['Noor 5']],
])('the amounts of a sheet are %s', (_, rows, debts) => {
  expect(read(sheet(...rows))).toEqual({ debts, unread: [] })
})

test('what a company owes is the credit less the debit', () => {
  expect(read(sheet(...list), '2000')?.debts).toEqual(['مؤسسة النور -1000.5', 'هدى 20', 'Noor 2000 -300'])
})

test.each([
  ['500.00-', 'Noor -500'],
  ['(1,250.00)', 'Noor -1250'],
  ['1250,50', 'Noor 1250.5'],
  ['1.250,50', 'Noor 1250.5'],
  ['١٬٢٥٠٫٥٠ ر.س', 'Noor 1250.5'],
  ['1,250', 'Noor 1250'],
  ['-', undefined],
  ['SAR -', undefined],
  ['0.00', undefined],
  ['', undefined],
])('%j in a sheet', (cell, debt) => {
  expect(read(sheet('Name | Balance', `Noor | ${cell}`, 'Huda | 1'))).toEqual({
    debts: [debt, 'Huda 1'].filter(Boolean),
    unread: [],
  })
})

test('what can’t be read is named with its line', () => {
  const rows = ['Name | Balance', 'Noor | 12 or 13', 'Huda | 7', ' | ', ' | 20', 'Ali | paid']
  expect(read(sheet(...rows))).toEqual({ debts: ['Huda 7'], unread: ['2: Noor — 12 or 13', '5: 20', '6: Ali — paid'] })
})

test.each([
  ['a name', 'Noor'],
  ['names', 'Noor\nHuda'],
  ['numbered names with their phones', '1\tNoor\t0501234567\n2\tHuda\t0501234568'],
])('%s alone are no debts', (_, text) => expect(read(text)).toBeNull())
