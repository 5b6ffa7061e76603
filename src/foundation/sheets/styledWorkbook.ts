import { formatCell, formatTotal, isDataRow, isMissing, isNumericType } from '../lists/table/columns'
import { type ReportKpi, type ReportSpec, type ResolvedSection, reportSections } from '../paper/reportSpec'
import type { Lang } from '../text/language'
import { textOf } from '../text/numbers'
import { pickLang } from '../text/pickLang'
import { datedFileName, downloadFile, reportFileStem, XLSX_TYPE } from './download'
import { uniqueSheetName } from './workbook/names'
import { pageAnswers } from './workbook/pageAnswers'
import { band } from './workbook/rowHeight'
import type { Look, Sheet, SheetRow } from './workbook/sheet'
import { writeWorkbook } from './workbook/writeWorkbook'
import { givenValue, recordValue } from './workbookCells'
import { bandLook, LOOKS, XLSX_COLOURS } from './workbookLook'
import { filterRange, tableRows } from './workbookTable'

const TEXTS = {
  ar: { vat: 'الرقم الضريبي', cr: 'السجل التجاري', tel: 'هاتف', period: 'الفترة' },
  en: { vat: 'VAT', cr: 'CR', tel: 'Tel', period: 'Period' },
}
const languageOf = (spec: ReportSpec) => (spec.lang === 'en' ? 'en' : 'ar')

/** Of a text by itself; numbers, codes and phone numbers run left to right. */
const directionOf = (text: unknown) => (/^[^a-z]*[\u0590-\u08ff]/i.test(String(text)) ? 'rtl' : 'ltr')

// Spreadsheet programs know no other way to keep texts of two directions apart in one cell.
const LEFT_TO_RIGHT = '\u200e'
const RIGHT_TO_LEFT = '\u200f'

/** A text in its own direction, between others. */
function own(text: unknown): string {
  const mark = directionOf(text) === 'rtl' ? RIGHT_TO_LEFT : LEFT_TO_RIGHT
  return mark + text + mark
}

/** A text whose parts are set apart by marks that its cell can't hold. */
const ownParts = (text: string): string =>
  text.replace(/[\u2066-\u2068]([^\u2069]*)\u2069/g, (_, part: string) => own(part))

/** Texts side by side, in the order of the language. */
function inOneLine(texts: string[], lang: Lang): string {
  const mark = lang === 'ar' ? RIGHT_TO_LEFT : LEFT_TO_RIGHT
  return texts.join(`${mark}   |   ${mark}`)
}

function titleRows(spec: ReportSpec, section: ResolvedSection, widths: number[]): SheetRow[] {
  const { settings = {}, period, filters = [], sections = [] } = spec
  const lang = languageOf(spec)
  const texts = TEXTS[lang]
  const row = (text: string, look: Look, height?: number) => band(text, bandLook(look, lang === 'ar'), widths, height)

  const identity = [
    settings.tax_number && `${texts.vat}: ${own(settings.tax_number)}`,
    settings.cr_number && `${texts.cr}: ${own(settings.cr_number)}`,
    settings.phone && `${texts.tel}: ${own(settings.phone)}`,
    settings.address && own(settings.address),
  ].filter(text => typeof text === 'string')

  const ownTitle = sections.length > 1 && section.title ? ` — ${pickLang(section.title, lang)}` : ''

  const strip = filters.filter(([, value]) => !isMissing(value)).map(([label, value]) => `${label}: ${own(value)}`)
  if (period?.from || period?.to) {
    strip.unshift(`${texts.period}: ${own(`${period.from || '…'} → ${period.to || '…'}`)}`)
  }
  return [
    row(settings.company_name ?? '', LOOKS.company, 26),
    ...(identity.length ? [row(inOneLine(identity, lang), LOOKS.identity)] : []),
    row(spec.title + ownTitle, LOOKS.title, 24),
    // Whose account it is, or of which month.
    ...(spec.subtitle ? [row(ownParts(spec.subtitle), LOOKS.subtitle)] : []),
    ...(strip.length ? [row(inOneLine(strip, lang), LOOKS.filters)] : []),
    {},
  ]
}

/** A box for each key figure, above the columns of the table. */
function kpiRows(kpis: ReportKpi[], lang: Lang, firstColumn: number): SheetRow[] {
  if (kpis.length === 0) return []
  const before = Array(firstColumn - 1).fill(undefined)
  return [
    {
      cells: [...before, ...kpis.map(({ label }) => pickLang(label, lang))],
      looks: [...before, ...kpis.map(() => LOOKS.kpiLabel)],
    },
    {
      cells: [...before, ...kpis.map(({ value }) => givenValue(value))],
      looks: [
        ...before,
        ...kpis.map(
          ({ tone, value }): Look => ({
            ...(tone === 'bad' ? LOOKS.badKpiValue : LOOKS.kpiValue),
            direction: directionOf(value),
          }),
        ),
      ],
    },
    {},
  ]
}

const DAY_WIDTH = 12

/** Wide enough for what stands in the columns, at least four of them for the title rows. */
function columnWidths({ columns, rows, totals, index }: ResolvedSection, lang: Lang, kpis: ReportKpi[]): number[] {
  const records = rows.slice(0, 200).filter(isDataRow)
  const widths = columns.map(column => {
    const shown = [formatTotal(column, totals?.[column.key]), ...records.map(row => formatCell(column, row))]
    const longest = Math.max(...shown.map(text => text.length)) + 2
    const least = isNumericType(column.type) ? 13 : 8
    const width = Math.max(column.width ?? 0, pickLang(column.label, lang).length + 4, longest, least)
    // A day without enough room shows as "####", also in the last row.
    const lacksRoom = width < DAY_WIDTH && rows.some(row => isDataRow(row) && recordValue(column, row) instanceof Date)
    return lacksRoom ? DAY_WIDTH : Math.min(46, width)
  })
  while (widths.length < 4 - (index ? 1 : 0)) widths.push(14)
  const large = kpis.map(({ value }) => textOf(value).length * 1.3 + 2)
  return [...(index ? [5] : []), ...widths.map((width, position) => Math.max(width, large[position] ?? 0))]
}

function sectionSheet(spec: ReportSpec, section: ResolvedSection, name: string, kpis: ReportKpi[]): Sheet {
  const lang = languageOf(spec)
  const rightToLeft = lang === 'ar'
  const firstColumn = section.index ? 2 : 1
  const widths = columnWidths(section, lang, kpis)
  const top = [
    ...titleRows(spec, section, widths),
    ...kpiRows(kpis.slice(0, widths.length + 1 - firstColumn), lang, firstColumn),
  ]
  const header = section.columns.length ? top.length + 1 : undefined

  function* rows(): Generator<SheetRow> {
    yield* top
    if (header) yield* tableRows(section, lang, widths, header)
    if (!spec.notes?.length) return
    yield {}
    yield band(spec.notes.join(' · '), bandLook(LOOKS.notes, rightToLeft), widths)
  }

  const company = (spec.settings?.company_name ?? '').replaceAll('&', '&&')
  return {
    name,
    widths,
    rows: rows(),
    tab: XLSX_COLOURS.blue,
    rightToLeft,
    gridLines: false,
    frozenRows: header,
    filter: header ? filterRange(section, header) : undefined,
    page: {
      landscape: spec.orientation !== 'portrait',
      titleRow: header,
      footer: `&L${company}&CNAVO ERP&R&P / &N`,
      margins: { left: 0.4, right: 0.4, top: 0.5, bottom: 0.6, header: 0.2, footer: 0.3 },
    },
  }
}

/** A workbook with a sheet for each section, ready to print, to filter and to go on calculating with. */
export async function buildStyledWorkbook(spec: ReportSpec): Promise<Blob> {
  // The page shows first that it was asked.
  await pageAnswers()
  const names = new Set<string>()
  const sections = reportSections(spec)
  if (sections.length === 0) sections.push({ title: spec.title, columns: [], rows: [] })
  const sheets = sections.map((section, position) => {
    const title = pickLang(section.title, languageOf(spec)) || spec.title
    return sectionSheet(spec, section, uniqueSheetName(title, names), position ? [] : (spec.kpis ?? []))
  })
  return writeWorkbook(sheets, { title: spec.title, company: spec.settings?.company_name ?? '' })
}

export const downloadWorkbook = async (spec: ReportSpec, fileName?: string): Promise<void> =>
  downloadFile(await buildStyledWorkbook(spec), XLSX_TYPE, fileName || `${reportFileStem(spec.title)}.xlsx`)

export const downloadReportXlsx = (spec: ReportSpec, name?: string): Promise<void> =>
  downloadWorkbook(spec, datedFileName(name || spec.title, 'xlsx'))
