import type { GoodsReceipt } from '../../foundation/backend/schema'
import type { LetterheadSettings } from '../../foundation/paper/reportSpec'
import type { Lang } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { stockDocumentHtml } from '../stockDocument'
import { inspectionSummary } from './inspection'
import { inspectionText } from './texts'

/** The report of an inspection, to be signed. */
export function inspectionReportHtml(receipt: GoodsReceipt, lang: Lang, settings: LetterheadSettings | null): string {
  const text = (key: Parameters<typeof inspectionText>[1]) => inspectionText(lang, key)
  return stockDocumentHtml(
    {
      title: text('report'),
      facts: [
        [text('number'), receipt.number],
        [text('order'), receipt.po_number],
        [text('supplier'), receipt.supplier_name],
        [text('date'), receipt.date],
        [text('inspector'), receipt.inspector],
      ],
      headings: (['item', 'ordered', 'received', 'damaged', 'accepted'] as const).map(text),
      rows: inspectionSummary(receipt.lines ?? []).lines.map(({ name, ordered, received, damaged, accepted }) => [
        name,
        ...[ordered, received, damaged, accepted].map(formatInt),
      ]),
      signatures: [text('inspector'), text('storekeeper'), text('manager')],
    },
    lang,
    settings,
  )
}
