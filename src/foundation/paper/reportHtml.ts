import {
  type AnyColumn,
  formatCell,
  formatTotal,
  isDataRow,
  isMissing,
  isNegative,
  isNumericType,
  type RowMarkers,
} from '../lists/table/columns'
import { reportText } from '../lists/texts'
import { publisherStore } from '../reference/publisher'
import { fillCounts } from '../text/fillCounts'
import { escapeHtmlText, safeImageSrc } from '../text/html'
import type { Lang } from '../text/language'
import { ARABIC, CODES } from '../text/ltr'
import { formatInt } from '../text/numbers'
import { pickLang } from '../text/pickLang'
import { printStamp } from './printWindow'
import { REPORT_CSS } from './reportCss'
import { type LetterheadSettings, type ReportSpec, type ResolvedSection, reportSections } from './reportSpec'

const AR_LABELS = {
  tax: 'الرقم الضريبي',
  cr: 'السجل التجاري',
  addr: 'العنوان',
  tel: 'هاتف',
  period: 'الفترة',
  from: 'من',
  to: 'إلى',
  printed: 'تاريخ الطباعة',
  by: 'بواسطة',
  total: 'الإجمالي',
  empty: 'لا توجد بيانات في هذه الفترة',
  cur: 'المبالغ بالريال السعودي',
  curOther: 'المبالغ بعملة',
  docNo: 'رقم المستند',
  support: 'الدعم الفني',
  notes: 'ملاحظات',
  prepared: 'أعدّه',
  reviewed: 'راجعه',
  approved: 'اعتمده',
}

type ReportLabels = typeof AR_LABELS

export const REPORT_LABELS: Record<'ar' | 'en', ReportLabels> = {
  ar: AR_LABELS,
  en: {
    tax: 'VAT No.',
    cr: 'CR No.',
    addr: 'Address',
    tel: 'Tel',
    period: 'Period',
    from: 'From',
    to: 'To',
    printed: 'Printed on',
    by: 'By',
    total: 'Total',
    empty: 'No data for this period',
    cur: 'Amounts in Saudi Riyal (SAR)',
    curOther: 'Amounts in',
    docNo: 'Document No.',
    support: 'Support',
    notes: 'Notes',
    prepared: 'Prepared by',
    reviewed: 'Reviewed by',
    approved: 'Approved by',
  },
}

/**
 * A text of a paper, escaped. Behind Arabic words a date would read from its day to its year. Where parts that are set apart
 * begin a text, none of its letters says in which order they follow each other: the paper does.
 */
export function textHtml(text: unknown): string {
  const escaped = escapeHtmlText(text)
  const html = ARABIC.test(escaped) ? escaped.replace(CODES, '<bdi dir="ltr">$&</bdi>') : escaped
  return /^[\u2066\u2068]/.test(escaped) ? `<span style="unicode-bidi: isolate">${html}</span>` : html
}

/** An element around escaped text. */
const el = (tag: string, className: string, text: unknown) =>
  `<${tag}${className && ` class="${className}"`}>${textHtml(text)}</${tag}>`

/** A block, unless there is nothing to put in it. */
const block = (className: string, content: string) => content && `<div class="${className}">${content}</div>`

const lines = (tag: string, contents: (string | false | null | undefined)[]) =>
  contents
    .filter(Boolean)
    .map(content => `<${tag}>${content}</${tag}>`)
    .join('')

const hasValue = ([, value]: [string, unknown]) => !isMissing(value)

const classes = (...names: (string | false | undefined)[]) => names.filter(Boolean).join(' ')

const columnClass = (column: AnyColumn) => (isNumericType(column.type) ? 'n' : column.align === 'center' ? 'c' : '')

function dataCell(column: AnyColumn, row: RowMarkers): string {
  const shown = formatCell(column, row)
  const className = classes(
    columnClass(column),
    isNegative(column, row) && 'neg',
    (column.strong || row.strong) && 'strong',
    row._muted && 'muted',
    // Dates, codes and single words: no line breaks at their hyphens.
    /^\S{1,20}$/.test(shown) && 'one',
    // Names don't shrink to a word a line between many columns.
    shown.length > 24 && 'long',
  )
  const content = textHtml(shown) || (isNumericType(column.type) ? '' : '—')
  return `<td${className && ` class="${className}"`}>${content}</td>`
}

/** More would take the memory of a whole machine: browsers need 0.2 MB to print a row. */
export const MOST_PRINTED_ROWS = 10_000
/** More than a screen shows before the browser asks for the printer. */
const FIRST_ROWS = 200

function sectionTableHtml(section: ResolvedSection, lang: Lang, labels: ReportLabels): string {
  const { columns, rows, index, opening, closing, totals, totalWhere } = section
  const width = columns.length + (index ? 1 : 0)

  const specialRow = (className: string, label: string, values: Record<string, unknown>) => {
    const cells = columns.map((column, position) => {
      const value = values[column.key]
      const shown = isMissing(value) ? (position === 0 ? label : '') : formatTotal(column, value)
      // A label reads as text, also above amounts.
      return el('td', isMissing(value) && position === 0 ? '' : columnClass(column), shown)
    })
    return `<tr class="${className}">${index ? '<td></td>' : ''}${cells.join('')}</tr>`
  }

  let number = 0
  const body = rows.slice(0, MOST_PRINTED_ROWS).map((row: RowMarkers) => {
    if (row._group) return `<tr class="grp"><td colspan="${width}">${escapeHtmlText(row._group)}</td></tr>`
    if (row._subtotal) return specialRow('sub', row._label ?? labels.total, row._subtotal)
    number += 1
    const cells = columns.map(column => dataCell(column, row))
    return `<tr>${index ? el('td', 'idx', number) : ''}${cells.join('')}</tr>`
  })

  const head = columns.map(column => el('th', columnClass(column), pickLang(column.label, lang)))
  // The rows of a form name themselves.
  const isHeaded = columns.some(column => pickLang(column.label, lang))
  const records = rows.filter(isDataRow)
  const counted = totalWhere ? records.filter(totalWhere).length : records.length
  const totalLabel = pickLang(section.totalLabel, lang) || `${labels.total} (${counted})`
  return [
    number < records.length &&
      el(
        'p',
        'cap',
        fillCounts(reportText(lang, 'first_of_all'), { shown: formatInt(number), total: formatInt(records.length) }),
      ),
    '<table>',
    isHeaded && `<thead><tr>${index ? el('th', 'c', '#') : ''}${head.join('')}</tr></thead>`,
    '<tbody>',
    opening && specialRow('open', pickLang(opening.label, lang), opening.values),
    rows.length === 0 &&
      `<tr><td class="empty" colspan="${width}">${escapeHtmlText(section.empty || labels.empty)}</td></tr>`,
    ...body.slice(0, FIRST_ROWS),
    body.length > FIRST_ROWS && '</tbody><tbody class="later">',
    ...body.slice(FIRST_ROWS),
    totals && specialRow('tot', totalLabel, totals),
    closing && specialRow('close', pickLang(closing.label, lang), closing.values),
    '</tbody></table>',
  ]
    .filter(Boolean)
    .join('')
}

/** A text that keeps its own direction beside others. */
const own = (text: unknown) => el('bdi', '', text)

function letterhead(settings: LetterheadSettings, labels: ReportLabels): string {
  const name = settings.company_name?.trim() ?? ''
  const logo = safeImageSrc(settings.logo)
  const { tax_number, cr_number, address, phone, email } = settings
  const identity = [
    tax_number && `${labels.tax}: ${el('b', '', tax_number)}`,
    cr_number && `${labels.cr}: ${el('b', '', cr_number)}`,
    address && `${labels.addr}: ${own(address)}`,
    [phone && `${labels.tel}: ${own(phone)}`, email && own(email)].filter(Boolean).join(' · '),
  ]
  return [
    '<header class="lh"><div class="lh-id">',
    logo ? `<img class="lh-logo" src="${logo}" alt="">` : el('div', 'ph', (name[0] ?? 'A').toUpperCase()),
    `<div>${el('div', 'lh-co', name)}${settings.company_name_en ? el('div', 'lh-sub', settings.company_name_en) : ''}</div>`,
    `</div><div class="lh-meta">${lines('div', identity)}</div></header>`,
  ].join('')
}

function filterStrip({ period, filters = [] }: ReportSpec, labels: ReportLabels): string {
  const entries = filters.filter(hasValue).map(([label, value]) => `${own(label)}: ${el('b', '', value)}`)
  if (period?.from || period?.to) {
    const ends = `${labels.from} ${own(period.from || '…')} ${labels.to} ${own(period.to || '…')}`
    entries.unshift(`${labels.period}: <b>${ends}</b>`)
  }
  return block('flt', lines('span', entries))
}

function parties({ parties = [] }: ReportSpec, lang: string): string {
  const boxes = parties.map(({ title, rows }) => {
    const pairs = rows.filter(hasValue).map(([label, value]) => `${escapeHtmlText(label)}: ${el('b', '', value)}`)
    return block('party', el('h3', '', pickLang(title, lang)) + lines('p', pairs))
  })
  return block('parties', boxes.join(''))
}

function kpis({ kpis = [] }: ReportSpec, lang: string): string {
  const boxes = kpis.map(({ label, value, tone }) =>
    block(classes('kpi', tone), el('small', '', pickLang(label, lang)) + el('b', '', value)),
  )
  return block('kpis', boxes.join(''))
}

function signatures({ signatures }: ReportSpec, labels: ReportLabels): string {
  if (signatures === false) return ''
  const blocks = signatures ?? [labels.prepared, labels.reviewed, labels.approved]
  return `<div class="sign">${blocks.map(text => el('div', '', text)).join('')}</div>`
}

function footer({ settings, printedBy, currency, sections, kpis }: ReportSpec, labels: ReportLabels): string {
  const inCurrency = currency && currency !== 'SAR' ? `${labels.curOther} ${currency}` : labels.cur
  const amounts = (sections || kpis) && inCurrency
  const { supportPhone } = publisherStore.get()
  return `<footer class="rfoot">${lines('span', [
    [settings?.company_name && own(settings.company_name), amounts].filter(Boolean).join(' · '),
    `${labels.printed}: ${own(printStamp())}${printedBy ? ` · ${labels.by}: ${own(printedBy)}` : ''}`,
    ['NAVO ERP', supportPhone && `${labels.support}: ${own(supportPhone)}`].filter(Boolean).join(' · '),
  ])}</footer>`
}

/** The parts of a printed document: what a shell puts around them is the same for all reports. */
interface ReportPage {
  lang: Lang
  rtl: boolean
  css: string
  body: string
}

function reportBodyHtml(spec: ReportSpec): ReportPage {
  const lang = spec.lang === 'en' ? 'en' : 'ar'
  const labels = REPORT_LABELS[lang]
  const sections = reportSections(spec).map(
    section =>
      (section.title ? el('h2', 'sec', pickLang(section.title, lang)) : '') +
      (section.caption ? el('p', 'cap', section.caption) : '') +
      sectionTableHtml(section, lang, labels),
  )
  const stamp = spec.docNo ? [labels.docNo, spec.docNo] : [labels.printed, printStamp()]
  const body = [
    letterhead(spec.settings ?? {}, labels),
    `<div class="band"><div>${el('h1', '', spec.title)}${spec.subtitle ? el('div', 'sub', spec.subtitle) : ''}</div>`,
    `<div class="no">${stamp[0]}: ${el('b', '', stamp[1])}</div></div>`,
    filterStrip(spec, labels),
    parties(spec, lang),
    kpis(spec, lang),
    ...sections,
    spec.bodyHtml,
    spec.notes?.length && `<div class="notes"><b>${labels.notes}:</b> ${spec.notes.map(own).join(' · ')}</div>`,
    signatures(spec, labels),
    footer(spec, labels),
  ]
  const orientation = spec.orientation === 'landscape' ? 'landscape' : 'portrait'
  return {
    lang,
    rtl: lang === 'ar',
    css: REPORT_CSS.replace('__ORIENT__', orientation) + (spec.extraCss ?? ''),
    body: `<main class="rp">${body.filter(Boolean).join('')}</main>`,
  }
}

const reportDocumentShell = ({ lang, rtl, css }: Omit<ReportPage, 'body'>, title: string, body: string): string =>
  `<!doctype html><html dir="${rtl ? 'rtl' : 'ltr'}" lang="${lang}"><head><meta charset="utf-8">` +
  `<title>${escapeHtmlText(title)}</title><style>${css}</style></head><body>${body}</body></html>`

export function reportSpecHtml(spec: ReportSpec): string {
  const page = reportBodyHtml(spec)
  return reportDocumentShell(page, spec.title, page.body)
}

/** Several reports in one document, each from a new page on. */
export function reportSpecsHtml(specs: ReportSpec[], title?: string): string {
  const pages = specs.map(reportBodyHtml)
  const body = pages.map((page, position) => `<div${position ? ' style="break-before:page"' : ''}>${page.body}</div>`)
  return reportDocumentShell(pages[0], title || specs[0].title, body.join(''))
}
