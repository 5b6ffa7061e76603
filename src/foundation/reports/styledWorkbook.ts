/*
 * Turns a report into a styled Excel workbook with a sheet for each section, and saves it as a
 * file. The engine is loaded first, then each section fills its sheet from the top down: title
 * bands, key figures, table, notes. The order of these calls is the order on the sheet. Column
 * widths are worked out before them, because their number tells how far the bands reach and how
 * many key figures fit.
 */
import type { Workbook, Worksheet } from 'exceljs'
import type { Lang } from '../text/language'
import { textOf } from '../text/numbers'
import { pickLang } from '../text/pickLang'
import { harmlessText } from './cellText'
import { formatCell, formatTotal, isDataRow, isMissing, isNumericType } from './columns'
import { datedFileName, reportFileStem } from './download'
import { loadExcel, saveWorkbook, uniqueSheetName } from './excel'
import { type ReportKpi, type ReportSpec, type ResolvedSection, reportSections } from './reportSpec'
import { givenValue } from './workbookCells'
import { LOOKS, XLSX_COLOURS } from './workbookLook'
import { addBand, addTable } from './workbookTable'

const TEXTS = {
  ar: { vat: 'الرقم الضريبي', cr: 'السجل التجاري', tel: 'هاتف', period: 'الفترة' },
  en: { vat: 'VAT', cr: 'CR', tel: 'Tel', period: 'Period' },
}
/**
 * Anything but 'en' is written in Arabic, a missing language included.
 */
const languageOf = (spec: ReportSpec) => (spec.lang === 'en' ? 'en' : 'ar')

// Spreadsheet programs know no other way to keep texts of two directions apart.
const LEFT_TO_RIGHT = '\u200e'
const RIGHT_TO_LEFT = '\u200f'

/** A text in its own direction; numbers, codes and phone numbers run left to right. */
function own(text: unknown): string {
  // A Hebrew or Arabic character ahead of the first Latin letter makes the text run right to left.
  // Digits and signs are passed over, so a phone number alone runs left to right.
  const mark = /^[^a-z]*[\u0590-\u08ff]/i.test(String(text)) ? RIGHT_TO_LEFT : LEFT_TO_RIGHT
  return mark + text + mark
}

/** Texts side by side, in the order of the language. */
function inOneLine(texts: string[], lang: Lang): string {
  // The marks on both sides of the bar keep it from joining the direction of a neighbouring text.
  const mark = lang === 'ar' ? RIGHT_TO_LEFT : LEFT_TO_RIGHT
  return texts.join(`${mark}   |   ${mark}`)
}

function addTitleRows(sheet: Worksheet, spec: ReportSpec, section: ResolvedSection, width: number): void {
  const { settings = {}, period, filters = [], sections = [] } = spec
  const lang = languageOf(spec)
  const texts = TEXTS[lang]
  addBand(sheet, width, settings.company_name ?? '', LOOKS.company, 26)

  const identity = [
    settings.tax_number && `${texts.vat}: ${own(settings.tax_number)}`,
    settings.cr_number && `${texts.cr}: ${own(settings.cr_number)}`,
    settings.phone && `${texts.tel}: ${own(settings.phone)}`,
    settings.address && own(settings.address),
  ].filter(text => typeof text === 'string')
  if (identity.length) addBand(sheet, width, inOneLine(identity, lang), LOOKS.identity)

  // A lone section doesn't add its title to the report's; of several, each sheet names its own.
  const ownTitle = sections.length > 1 && section.title ? ` — ${pickLang(section.title, lang)}` : ''
  addBand(sheet, width, spec.title + ownTitle, LOOKS.title, 24)

  const strip = filters.filter(([, value]) => !isMissing(value)).map(([label, value]) => `${label}: ${own(value)}`)
  if (period?.from || period?.to) {
    // An open end shows as an ellipsis, as in "2026-01-01 → …"; the period goes ahead of the other
    // filters.
    strip.unshift(`${texts.period}: ${own(`${period.from || '…'} → ${period.to || '…'}`)}`)
  }
  if (strip.length) addBand(sheet, width, inOneLine(strip, lang), LOOKS.filters)
}

/** A box for each key figure, above the columns of the table. */
function addKpis(sheet: Worksheet, kpis: ReportKpi[], lang: Lang, firstColumn: number): void {
  const labels = sheet.addRow([])
  const values = sheet.addRow([])
  kpis.forEach(({ label, value, tone }, position) => {
    const labelCell = labels.getCell(firstColumn + position)
    labelCell.value = harmlessText(pickLang(label, lang))
    labelCell.style = LOOKS.kpiLabel
    const valueCell = values.getCell(firstColumn + position)
    valueCell.value = givenValue(value)
    valueCell.style = tone === 'bad' ? LOOKS.badKpiValue : LOOKS.kpiValue
  })
}

/** Wide enough for what stands in the columns, at least four of them for the title rows. */
function columnWidths({ columns, rows, totals, index }: ResolvedSection, lang: Lang, kpis: ReportKpi[]): number[] {
  // Only the first 200 rows are measured, so a long text further down doesn't widen its column.
  const records = rows.slice(0, 200).filter(isDataRow)
  const widths = columns.map(column => {
    const shown = [formatTotal(column, totals?.[column.key]), ...records.map(row => formatCell(column, row))]
    const longest = Math.max(...shown.map(text => text.length)) + 2
    const least = isNumericType(column.type) ? 13 : 8
    // A label of 10 characters asks for 14 and a longest text of 20 for 22, so 22 wins. The limit
    // of 46 holds for a column's own `width` too.
    return Math.min(46, Math.max(column.width ?? 0, pickLang(column.label, lang).length + 4, longest, least))
  })
  // Two columns get two more of 14, or one more beside a number column, which makes up the fourth.
  while (widths.length < 4 - (index ? 1 : 0)) widths.push(14)
  // Key figures are given 1.3 per character: 10 of them need 15. This is applied after the limit
  // of 46 and may exceed it.
  const large = kpis.map(({ value }) => textOf(value).length * 1.3 + 2)
  // The number column is put in front afterwards, so `position` matches the key figures, which
  // start beside it.
  return [...(index ? [5] : []), ...widths.map((width, position) => Math.max(width, large[position] ?? 0))]
}

function addSectionSheet(workbook: Workbook, spec: ReportSpec, section: ResolvedSection, name: string): void {
  const lang = languageOf(spec)
  // A single ampersand starts a code in Excel's headers and footers; doubled, it prints as itself.
  const company = (spec.settings?.company_name ?? '').replaceAll('&', '&&')
  const view = { rightToLeft: lang === 'ar', showGridLines: false }
  const sheet = workbook.addWorksheet(name, {
    properties: { tabColor: { argb: XLSX_COLOURS.blue } },
    views: [view],
    pageSetup: {
      orientation: spec.orientation === 'portrait' ? 'portrait' : 'landscape',
      paperSize: 9,
      fitToPage: true,
      fitToWidth: 1,
      fitToHeight: 0,
      margins: { left: 0.4, right: 0.4, top: 0.5, bottom: 0.6, header: 0.2, footer: 0.3 },
    },
    headerFooter: { oddFooter: `&L${company}&CNAVO ERP&R&P / &N` },
  })
  const firstColumn = section.index ? 2 : 1
  // This sheet is already in the workbook, so a length of 1 means it is the first, the only one
  // with key figures.
  const kpis = workbook.worksheets.length === 1 ? (spec.kpis ?? []) : []
  const widths = columnWidths(section, lang, kpis)
  widths.forEach((width, position) => {
    sheet.getColumn(position + 1).width = width
  })

  addTitleRows(sheet, spec, section, widths.length)
  sheet.addRow([])
  if (kpis.length) {
    // Figures beyond the last column are left out: 6 widths with a number column leave room for 5.
    addKpis(sheet, kpis.slice(0, widths.length + 1 - firstColumn), lang, firstColumn)
    sheet.addRow([])
  }
  if (section.columns.length) {
    const header = addTable(sheet, section, lang)
    // Replaces the views as a whole, so direction and grid lines are given again. The rows down to
    // the header stay in sight, and the header repeats on each printed page.
    sheet.views = [{ ...view, state: 'frozen', ySplit: header }]
    sheet.pageSetup.printTitlesRow = `${header}:${header}`
  }
  if (spec.notes?.length) {
    sheet.addRow([])
    addBand(sheet, widths.length, spec.notes.join(' · '), LOOKS.notes)
  }
}

/** A workbook with a sheet for each section, ready to print, to filter and to go on calculating with. */
export async function buildStyledWorkbook(spec: ReportSpec): Promise<Workbook> {
  const { Workbook } = await loadExcel()
  const workbook = new Workbook()
  workbook.creator = 'NAVO ERP'
  workbook.company = spec.settings?.company_name ?? ''
  workbook.title = spec.title
  workbook.created = new Date()

  const names = new Set<string>()
  const sections = reportSections(spec)
  // Excel needs at least one sheet to open a workbook, so a report without sections gets one with
  // its titles and no table.
  for (const section of sections.length ? sections : [{ title: spec.title, columns: [], rows: [] }]) {
    const title = pickLang(section.title, languageOf(spec)) || spec.title
    addSectionSheet(workbook, spec, section, uniqueSheetName(title, names))
  }
  return workbook
}

/**
 * A given file name is used as it stands, so it must bring its own extension.
 */
export const downloadWorkbook = async (spec: ReportSpec, fileName?: string): Promise<void> =>
  saveWorkbook(await buildStyledWorkbook(spec), fileName || `${reportFileStem(spec.title)}.xlsx`)

export const downloadReportXlsx = (spec: ReportSpec, name?: string): Promise<void> =>
  downloadWorkbook(spec, datedFileName(name || spec.title, 'xlsx'))
