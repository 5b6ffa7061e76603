import ExcelJS from 'exceljs'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { keyValueRowsHtml, letterheadHtml, signaturesHtml } from '../src/foundation/paper/letterhead'
import { reportSpecHtml } from '../src/foundation/paper/reportHtml'
import { buildStyledWorkbook } from '../src/foundation/sheets/styledWorkbook'
import { apart, ltr, route } from '../src/foundation/text/ltr'
import { noteDocument } from '../src/sales/paper/noteDocument'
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

const named = (rows: number) => Array.from({ length: rows }, (_, at) => ({ name: `Row${at}` }))
const goods = (rows: number) => named(rows).map(({ name }) => ({ description: name, qty: 1, unit_price: 1 }))

test.each<[string, (rows: number) => string]>([
  [
    'a report',
    rows => reportSpecHtml({ title: '', sections: [{ columns: [{ key: 'name', label: '' }], rows: named(rows) }] }),
  ],
  [
    'a form',
    rows => {
      const cells = named(rows).map(({ name }) => `<tr><td>${name}</td></tr>`)
      return letterheadHtml({ title: '', body: `<table>${cells.join('')}</table>${signaturesHtml(['Storekeeper'])}` })
    },
  ],
  ['a credit note', rows => noteDocument('classic', { note: { type: 'credit', items: goods(rows) } })],
])('no page of %s holds its signatures alone', async (_, paper) => {
  const browser = await launchChromium()
  const page = await browser.newPage()
  async function printed(rows: number) {
    await page.setContent(paper(rows))
    const pdf = await page.pdf({ preferCSSPageSize: true })
    return getDocument({ data: new Uint8Array(pdf), verbosity: 0 }).promise
  }
  // The first row too many for one page pushes no more than the end of the paper to the next one.
  let [fits, tooMany] = [1, 80]
  while (tooMany - fits > 1) {
    const rows = (fits + tooMany) >> 1
    if ((await printed(rows)).numPages === 1) fits = rows
    else tooMany = rows
  }
  const last = await (await (await printed(tooMany)).getPage(2)).getTextContent()
  expect(last.items.map(item => ('str' in item ? item.str : '')).join(' ')).toContain(`Row${tooMany - 2}`)
  await browser.close()
})

/** Where words begin, from the left, in an element that holds one text. */
const startsOf = (page: Page, selector: string, words: string[]) =>
  page.evaluate(
    ([selector, ...words]) => {
      const text = document.querySelector(selector)!.firstChild as Text
      return words.map(word => {
        const range = document.createRange()
        range.setStart(text, text.data.indexOf(word))
        range.setEnd(text, text.data.indexOf(word) + word.length)
        return range.getBoundingClientRect().left
      })
    },
    [selector, ...words],
  )

test.each([
  ['Riyadh', 'Jeddah'],
  ['Riyadh', 'جدة'],
])('the way from %s to %s runs from right to left on Arabic paper', async (from, to) => {
  const browser = await launchChromium()
  const page = await browser.newPage()
  const columns = [{ key: 'way', label: '' }]
  const rows = [{ way: route([from, to], 'ar') }]
  await page.setContent(reportSpecHtml({ title: '', lang: 'ar', sections: [{ columns, rows }] }))
  const [start, arrow, end] = await startsOf(page, 'td', [from, '←', to])
  expect(start).toBeGreaterThan(arrow)
  expect(arrow).toBeGreaterThan(end)
  await browser.close()
})

test('a code stands before its Arabic words on Arabic paper', async () => {
  const browser = await launchChromium()
  const page = await browser.newPage()
  const value = `${ltr('A03')} ${apart('تأخر')}`
  await page.setContent(
    letterheadHtml({ title: '', lang: 'ar', body: `<table>${keyValueRowsHtml([['', value]])}</table>` }),
  )
  const [code, words] = await startsOf(page, 'td span', ['A03', 'تأخر'])
  expect(code).toBeGreaterThan(words)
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
  const [phone, separator, house, street] = await startsOf(page, 'p', ['7890', '|', '7421', 'طريق'])
  expect(phone).toBeGreaterThan(separator)
  expect(separator).toBeGreaterThan(house)
  expect(house).toBeGreaterThan(street)
  await browser.close()
})
