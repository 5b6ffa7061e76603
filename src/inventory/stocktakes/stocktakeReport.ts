import type { LetterheadSettings } from '../../foundation/paper/reportSpec'
import type { Lang } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { stockDocumentHtml } from '../stockDocument'
import { systemText } from './CountLines'
import type { CountLine, ListedStocktake } from './jsonColumns'
import { stocktakeSummary } from './stocktakeSummary'
import { reportText, stocktakeText } from './texts'

/** The report of a count, to be signed. */
export function stocktakeReportHtml(
  { number, date, warehouse }: ListedStocktake,
  lines: CountLine[],
  lang: Lang,
  settings: LetterheadSettings | null,
): string {
  const text = (key: Parameters<typeof reportText>[1]) => reportText(lang, key)
  const { rows, netValue } = stocktakeSummary(lines)
  return stockDocumentHtml(
    {
      title: text('title'),
      facts: [
        [text('number'), number],
        [text('date'), date],
        [text('warehouse'), warehouse || stocktakeText(lang, 'all')],
      ],
      headings: (['item', 'system', 'counted', 'diff', 'value'] as const).map(text),
      rows: rows.map(line => [
        line.name,
        systemText(line),
        line.counted === null ? '' : formatInt(line.counted),
        line.diff === null ? '' : formatInt(line.diff),
        line.value ? SAR(line.value) : '',
      ]),
      totals: [[text('total'), SAR(netValue)]],
      signatures: [text('storekeeper'), text('accountant'), text('manager')],
    },
    lang,
    settings,
  )
}
