import ExcelJS from 'exceljs'
import { expect, test } from 'vitest'
import { letterheadHtml } from '../src/foundation/paper/letterhead'
import { reportSpecHtml } from '../src/foundation/paper/reportHtml'
import { buildStyledWorkbook } from '../src/foundation/sheets/styledWorkbook'
import { launchChromium } from './chromium'

const A4_LANDSCAPE = Math.floor(((297 - 2 * 10) * 96) / 25.4)

const COLUMNS = Array.from({ length: 16 }, (_, month) => ({
  key: `month${month}`,
  label: `${month}`,
  type: 'money' as const,
  value: () => 12_345_678.9,
}))
const KPIS = Array.from({ length: 8 }, (_, at) => ({ label: `${at}`, value: '12,345,678.90 SAR' }))

test.each(['ar', 'en'])('a report in %s with more columns than its paper has room for is printed whole', async lang => {
  const browser = await launchChromium()
  const page = await browser.newPage({ viewport: { width: A4_LANDSCAPE, height: 600 } })
  await page.emulateMedia({ media: 'print' })
  const report = reportSpecHtml({ title: 'Year', lang, kpis: KPIS, sections: [{ columns: COLUMNS, rows: [{}] }] })
  const [table] = /<table>.*<\/table>/.exec(report)!

  for (const html of [report, letterheadHtml({ title: 'Year', lang, body: table })]) {
    await page.setContent(html)
    // Browsers shrink a page by the width that it scrolls to. What lies before its start is cut off.
    const cutOff = await page.evaluate(() =>
      [...document.querySelectorAll('td, th, .kpi b')]
        .filter(element => {
          const { left, right } = element.getBoundingClientRect()
          return (
            left < 0 || right > document.documentElement.scrollWidth || element.scrollWidth > element.clientWidth + 1
          )
        })
        .map(element => element.textContent),
    )
    expect(cutOff).toEqual([])
  }
  await browser.close()
})

test('a phone number and the house number after it stay apart in the head of an Arabic workbook', async () => {
  const settings = { phone: '+966 11 456 7890', address: '7421 طريق الملك فهد' }
  const file = await buildStyledWorkbook({ title: '', settings })
  const workbook = new ExcelJS.Workbook()
  await workbook.xlsx.load(await file.arrayBuffer())
  const browser = await launchChromium()
  const page = await browser.newPage()
  await page.setContent(`<p dir="rtl">${workbook.worksheets[0].getCell('A2').text}</p>`)
  const startsOf = (words: string[]) =>
    page.evaluate(words => {
      const text = document.querySelector('p')!.firstChild as Text
      return words.map(word => {
        const range = document.createRange()
        range.setStart(text, text.data.indexOf(word))
        range.setEnd(text, text.data.indexOf(word) + word.length)
        return range.getBoundingClientRect().left
      })
    }, words)
  const [phone, separator, house, street] = await startsOf(['7890', '|', '7421', 'طريق'])
  expect(phone).toBeGreaterThan(separator)
  expect(separator).toBeGreaterThan(house)
  expect(house).toBeGreaterThan(street)
  await browser.close()
})
