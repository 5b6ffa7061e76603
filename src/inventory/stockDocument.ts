import { keyValueRowsHtml, letterheadHtml, signaturesHtml } from '../foundation/paper/letterhead'
import type { LetterheadSettings } from '../foundation/paper/reportSpec'
import { escapeHtmlText } from '../foundation/text/html'
import type { Lang } from '../foundation/text/language'

interface StockDocument {
  title: string
  facts: [label: string, value: unknown][]
  headings: string[]
  rows: unknown[][]
  /** Stand below the last column. */
  totals?: [label: string, value: unknown][]
  /** Who signs. */
  signatures: string[]
}

const cells = (values: unknown[], tag: 'td' | 'th') =>
  `<tr>${values.map(value => `<${tag}>${escapeHtmlText(value)}</${tag}>`).join('')}</tr>`

/** A form of the warehouse on the company's paper: what it is about, its lines, and places to sign. */
export const stockDocumentHtml = (
  { title, facts, headings, rows, totals = [], signatures }: StockDocument,
  lang: Lang,
  settings?: LetterheadSettings | null,
): string =>
  letterheadHtml({
    title,
    lang,
    settings: settings ?? undefined,
    body: [
      `<table><tbody>${keyValueRowsHtml(facts)}</tbody></table>`,
      `<table><thead>${cells(headings, 'th')}</thead><tbody>${rows.map(row => cells(row, 'td')).join('')}`,
      ...totals.map(
        ([label, value]) =>
          `<tr class="total"><td colspan="${headings.length - 1}">${escapeHtmlText(label)}</td><td>${escapeHtmlText(value)}</td></tr>`,
      ),
      `</tbody></table>${signaturesHtml(signatures)}`,
    ].join(''),
  })
