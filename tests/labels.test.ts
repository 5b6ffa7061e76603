import { build } from 'esbuild'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { LABEL_TEMPLATES, labelHtml, labelSheetHtml } from '../src/foundation/barcodes/labels'
import { launchChromium } from './chromium'
import { readBarcode } from './readBarcode'

/** Dots of a usual label printer for each pixel of a page. */
const PRINTER = 203 / 96

let browser: Browser
let page: Page
let drawBarcode: string
beforeAll(async () => {
  browser = await launchChromium()
  page = await browser.newPage({ deviceScaleFactor: PRINTER })
  await page.emulateMedia({ media: 'print' })
  const { outputFiles } = await build({
    stdin: {
      contents: "export { barcodeSvg } from './src/foundation/barcodes/barcodeSvg'",
      resolveDir: '.',
    },
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'barcodes',
  })
  drawBarcode = outputFiles[0].text
})
afterAll(() => browser.close())

async function barcodeSvg(text: string): Promise<string> {
  await page.setContent('')
  await page.addScriptTag({ content: drawBarcode })
  return page.evaluate(
    code => (window as unknown as { barcodes: { barcodeSvg: (text: string) => string } }).barcodes.barcodeSvg(code),
    text,
  )
}

const NAME = 'حبر طابعة ليزر أسود عالي السعة متوافق مع طابعات المكاتب الكبيرة Toner HP-26A XL'

test.each([
  ['6281234567895', 'EAN_13'],
  ['2000000000015', 'EAN_13'],
  [' 96385074 ', 'EAN_8'],
  ['ITM-000123', 'CODE_128'],
  ['6281234567896', 'CODE_128'],
])('a scanner reads %j from each label', async (code, format) => {
  const svg = await barcodeSvg(code)
  for (const template of LABEL_TEMPLATES) {
    const item = { code: 'ITM-000123', name: NAME, barcode: code, sale_price: 1234.5 }
    const label = labelHtml(item, svg, { showPrice: true, showCode: true, business: 'متجر الأفق' })
    await page.setContent(labelSheetHtml([label, label, label], template))

    const beside = await page.locator('.l text').evaluateAll(
      texts =>
        texts.filter(text => {
          const [part, whole] = [text, text.closest('svg')!].map(element => element.getBoundingClientRect())
          return part.left < whole.left - 1 || part.right > whole.right + 1
        }).length,
    )
    expect(beside, 'digits beside the bars').toBe(0)
    const picture = await page.locator('.l').first().screenshot()
    expect(await readBarcode(page, picture), template.id).toEqual([format, code.trim()])
    const pdf = (await page.pdf({ preferCSSPageSize: true })).toString('latin1')
    const pages = [...pdf.matchAll(/\/MediaBox \[0 0 ([\d.]+) ([\d.]+)/g)]
    const mm = (points: string) => Math.round((Number(points) / 72) * 25.4)
    expect(pages.map(([, width, height]) => [mm(width), mm(height)])).toEqual(Array(3).fill([template.w, template.h]))
  }
})

test('the letters of a name keep what hangs below their line', async () => {
  for (const template of LABEL_TEMPLATES) {
    const item = { code: '', name: 'ضي', barcode: '', sale_price: 0 }
    await page.setContent(labelSheetHtml([labelHtml(item, '', {})], template))
    const cut = await page.locator('.n').evaluate(name => {
      const pen = document.createElement('canvas').getContext('2d')!
      pen.font = getComputedStyle(name).font
      const { actualBoundingBoxDescent: below } = pen.measureText(name.textContent)
      const mark = document.createElement('i')
      mark.style.display = 'inline-block'
      name.append(mark)
      return mark.getBoundingClientRect().bottom + below - name.getBoundingClientRect().bottom
    })
    expect(cut, template.id).toBeLessThan(0.5)
  }
})

test('a text that no scanner reads has no barcode', async () => {
  expect(await barcodeSvg('قلم')).toBe('')
})
