import ExcelJS from 'exceljs'
import { expect, test } from 'vitest'
import { parseDeviceLog } from './deviceLog'
import { logOfFile } from './logOfFile'

test('the log in a workbook has the minutes that its cells show', async () => {
  const workbook = new ExcelJS.Workbook()
  const sheet = workbook.addWorksheet('Log')
  sheet.addRow(['No.', 'Time', 'State'])
  const minutes = Array.from({ length: 240 }, (_, minute) => new Date(Date.UTC(2026, 9, 20, 7, minute)))
  for (const time of minutes) sheet.addRow([7, time, 'IN'])
  const file = new File([await workbook.xlsx.writeBuffer()], 'log.xlsx')
  const lines = parseDeviceLog(await logOfFile(file), 0)
  expect(lines.map(({ at }) => at)).toEqual(minutes.map(time => time.toISOString()))
  expect(lines[0]).toMatchObject({ user: '7', dir: 'in', err: '' })

  expect(await logOfFile(new File(['7;20/10/2026 08:01'], 'log.dat'))).toBe('7;20/10/2026 08:01')
})

test.each([
  ['a cell', new Date(Date.UTC(1899, 11, 30, 8, 5))],
  ['a text', ' 08:05'],
])('a time apart from its day is read, as %s', async (_, time) => {
  const workbook = new ExcelJS.Workbook()
  const sheet = workbook.addWorksheet('Log')
  sheet.addRow(['No.', 'Date', 'Time', 'State'])
  const day = new Date(Date.UTC(2026, 9, 20))
  sheet.addRow([7, day, time, 'IN'])
  sheet.addRow([8, day, '', 'Absent'])
  sheet.getCell('C2').numFmt = 'hh:mm'
  const file = new File([await workbook.xlsx.writeBuffer()], 'log.xlsx')
  expect(parseDeviceLog(await logOfFile(file), 0)).toMatchObject([
    { user: '7', at: '2026-10-20T08:05:00.000Z', dir: 'in' },
    { user: '8', at: '', err: 'time' }, // and not at midnight
  ])
})
