import ExcelJS from 'exceljs'
import { expect, test } from 'vitest'
import { windows1256 } from '../../../../tests/windows1256'
import { readFirstSheet } from '../../../foundation/sheets/readFirstSheet'
import { underHeadings } from '../../../foundation/sheets/statementSheet'
import {
  type DateOrder,
  detectHeaderRow,
  guessColumnMapping,
  parseStatementDate,
  readStatementLines,
} from './readStatement'

const csv = (...lines: string[]) => lines.join('\r\n')

/** A file as the import takes it in when the operator changes nothing. */
async function read(
  content: BlobPart,
  name = 'statement.csv',
  account = 'Main bank',
  source: 'bank' | 'gateway' = 'bank',
) {
  const rows = await readFirstSheet(new File([content], name), { asText: true, report: true })
  const headerRow = detectHeaderRow(rows)
  const mapping = guessColumnMapping(underHeadings(rows, headerRow).headings)
  return { headerRow, mapping, ...readStatementLines(rows, { source, headerRow, mapping, dateOrder: 'dmy', account }) }
}

test.each<[string, BlobPart, number, unknown[][]]>([
  [
    'of a bank, in Arabic Windows text, with its account above the table and sums below it',
    windows1256(
      csv(
        'كشف حساب',
        'اسم العميل: شركة النور, الرياض, السعودية',
        'رقم الحساب;SA0380000000608010167519',
        '',
        'التاريخ;البيان;رقم المرجع;مدين;دائن;الرصيد',
        '01/03/2026;رسوم تحويل;FT26060;5,75;;1.000,00',
        '13/03/2026;حوالة واردة;;;2.300,50;3.300,50',
        'الإجمالي;;;5,75;2.300,50;',
      ),
    ),
    1,
    [
      ['2026-03-01', 'رسوم تحويل', 'FT26060', -5.75, 0, 1000],
      ['2026-03-13', 'حوالة واردة', null, 2300.5, 0, 3300.5],
    ],
  ],
  [
    'in English, whose second date is no amount',
    csv(
      'Account statement,,,',
      'IBAN,SA0380000000608010167519',
      'Transaction date,Value date,Description,Debit,Credit,Balance',
      '05/03/2026,05/03/2026,"Transfer, salary","1,500.00",,8.50',
      '06/03/2026,1447/09/30,Deposit,,"SAR 2,000.00",2008.50',
      '07/03/2026,,Deposit,,1,2009.50',
      ',,Closing balance,,,2009.50',
    ),
    1,
    [
      ['2026-03-05', 'Transfer, salary', null, -1500, 0, 8.5],
      ['2026-03-06', 'Deposit', null, 2000, 0, 2008.5],
      ['2026-03-07', 'Deposit', null, 1, 0, 2009.5],
    ],
  ],
  [
    'in two languages, with the day on which a line was added',
    csv(
      'التاريخ;تاريخ الإيداع;السحوبات;الإيداعات',
      'Date;Credit date;Debit;Credit',
      '05/03/2026;05/03/2026;10;',
      '06/03/2026;07/03/2026;;20',
    ),
    0,
    [
      ['2026-03-05', null, null, -10, 0, null],
      ['2026-03-06', null, null, 20, 0, null],
    ],
  ],
  [
    'of a provider, with fees and two equal lines',
    csv(
      'Payment ID,Created at,Amount,Fee,Details',
      'pay_1,2026-03-01T12:30:00Z,230.00,5.75,Plan',
      'pay_1,2026-03-01T12:30:00Z,230.00,5.75,Plan',
      'pay_2,2026-03-02T09:00:00Z,(230.00),-5.75,Refund',
    ),
    0,
    [
      ['2026-03-01', 'Plan', 'pay_1', 230, 5.75, null],
      ['2026-03-01', 'Plan', 'pay_1', 230, 5.75, null],
      ['2026-03-02', 'Refund', 'pay_2', -230, 5.75, null],
    ],
  ],
  [
    'with single amounts in Arabic digits, and every way to write what went out',
    csv(
      'تاريخ العملية\tالوصف\tالمبلغ',
      '٠١/٠٣/٢٠٢٦\tأ\t١٬٢٣٤٫٥٠ ر.س',
      '02/03/2026\tب\t250-',
      '03/03/2026\tب\t−250',
      '04/03/2026\tب\t250 DR',
      '05/03/2026\tب\t٢٥٠ مدين',
      '06/03/2026\t=1+1\tر.س 500',
    ),
    0,
    [
      ['2026-03-01', 'أ', null, 1234.5, 0, null],
      ...['02', '03', '04', '05'].map(day => [`2026-03-${day}`, 'ب', null, -250, 0, null]),
      ['2026-03-06', '=1+1', null, 500, 0, null],
    ],
  ],
  [
    'with Hijri dates first, a second date before the amount, and the words of its headings in a line above them',
    csv(
      'Statement date,01/04/2026,Opening balance,"1,000.00",Reference,55',
      'Date (Hijri),Date,Value date,Details,Amount',
      '1447/09/12,01/03/2026,02/03/2026,Plan,230.00',
    ),
    0,
    [['2026-03-01', 'Plan', null, 230, 0, null]],
  ],
  [
    'with the side in words, and that of its balance',
    csv('Date,Details,Amount,Type,Balance side', '01/03/2026,Fee,5.75,DB,CR', '02/03/2026,Plan,230,CR,CR'),
    0,
    [
      ['2026-03-01', 'Fee', null, -5.75, 0, null],
      ['2026-03-02', 'Plan', null, 230, 0, null],
    ],
  ],
  [
    'of a provider, with the cards that were used',
    csv('Date,Details,Amount,Card type', '01/03/2026,Plan,230,Debit', '02/03/2026,Plan,230,Credit'),
    0,
    [
      ['2026-03-01', 'Plan', null, 230, 0, null],
      ['2026-03-02', 'Plan', null, 230, 0, null],
    ],
  ],
  [
    'whose headings have two rows',
    csv('Date,Details,Amount,,Balance', ',,Debit,Credit,', '01/03/2026,Fee,5.75,,94.25', '02/03/2026,Plan,,230,324.25'),
    0,
    [
      ['2026-03-01', 'Fee', null, -5.75, 0, 94.25],
      ['2026-03-02', 'Plan', null, 230, 0, 324.25],
    ],
  ],
])('a statement %s', async (_, content, errors, expected) => {
  const { lines, errors: found } = await read(content)
  expect(
    lines.map(({ hash, ...line }) => [
      ...[line.line_date, line.description, line.reference, line.amount, line.fee, line.balance],
    ]),
  ).toEqual(expected)
  expect(found).toHaveLength(errors)
  expect(new Set(lines.map(({ hash }) => hash)).size).toBe(expected.length)
})

test('at a gateway "Debit" is how somebody paid', async () => {
  const content = csv('Date,Details,Amount,Payment type', '01/03/2026,Plan,230,Debit', '02/03/2026,Plan,230,Credit')
  const { lines } = await read(content, 'a.csv', 'Moyasar', 'gateway')
  expect(lines.map(({ amount }) => amount)).toEqual([230, 230])
})

test('a workbook with real dates and numbers, below five lines of a title', async () => {
  const workbook = new ExcelJS.Workbook()
  workbook
    .addWorksheet('Statement')
    .addRows([
      ...['Al Noor', 'Riyadh', 'SA038', 'March', 'SAR'].map(text => [text]),
      ['Date', 'Description', 'Debit', 'Credit', 'Balance'],
      [new Date(Date.UTC(2026, 2, 1)), 'Fee', 5.75, null, 94.25],
    ])
  const { headerRow, mapping, lines } = await read(await workbook.xlsx.writeBuffer(), 'a.xlsx')
  expect(headerRow).toBe(5)
  expect(mapping).toEqual({
    ...{ date: 0, description: 1, debit: 2, credit: 3, balance: 4, amount: -1, reference: -1, fee: -1 },
  })
  expect(lines).toMatchObject([{ line_date: '2026-03-01', amount: -5.75, balance: 94.25 }])
})

test('a line is the same in a longer file, and under the same name in other letters, but not in another account', async () => {
  const march = ['Date,Details,Amount', '01/03/2026,Plan,230', '01/03/2026,Plan,230']
  const hashes = async (lines: string[], account?: string) =>
    (await read(csv(...lines), 'a.csv', account)).lines.map(({ hash }) => hash)
  const stored = await hashes(march)
  expect((await hashes([...march, '01/03/2026,Plan,230'], ' main BANK ')).slice(0, 2)).toEqual(stored)
  expect(await hashes(march, 'Moyasar')).not.toContain(stored[0])
})

test('"Paid in" and "Paid out" are no references, although they hold an "id"', () => {
  expect(guessColumnMapping(['Date', 'Paid in', 'Paid out', 'ID'])).toMatchObject({ credit: 1, debit: 2, reference: 3 })
  expect(
    detectHeaderRow([
      ['Date', 'Something'],
      ['1', '2'],
    ]),
  ).toBe(0)
})

test.each<[string, DateOrder, string | null]>([
  ['05/03/2024', 'dmy', '2024-03-05'],
  ['05/03/2024', 'mdy', '2024-05-03'],
  ['31/02/2024', 'dmy', null],
  ['29/02/2023', 'dmy', null],
  ['29/02/2024', 'dmy', '2024-02-29'],
  ['2024.3.5 10:30', 'mdy', '2024-03-05'],
  ['5-3-24', 'dmy', '2024-03-05'],
  ['13/13/2024', 'dmy', null],
  ['1447/09/12', 'dmy', null],
  ['yesterday', 'dmy', null],
])('the date %s in the order %s is %s', (cell, order, date) => expect(parseStatementDate(cell, order)).toBe(date))
