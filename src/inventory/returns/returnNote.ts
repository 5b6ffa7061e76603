import type { PurchaseReturn } from '../../foundation/backend/schema'
import type { LetterheadSettings } from '../../foundation/paper/reportSpec'
import type { Lang } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { stockDocumentHtml } from '../stockDocument'
import { purchaseReturnText } from './texts'

/** What the supplier owes for a return; nothing for goods of an order that he hasn't billed yet. */
function owed({ total, vat_total }: PurchaseReturn): [key: 'total' | 'vat' | 'owed', amount: number][] {
  if (vat_total > 0)
    return [
      ['total', total],
      ['vat', vat_total],
      ['owed', total + vat_total],
    ]
  return total > 0 ? [['owed', total]] : []
}

/** The paper that goes back to a supplier with the goods. */
export function returnNoteHtml(returned: PurchaseReturn, lang: Lang, settings: LetterheadSettings | null): string {
  const text = (key: Parameters<typeof purchaseReturnText>[1]) => purchaseReturnText(lang, key)
  return stockDocumentHtml(
    {
      title: text('note'),
      facts: [
        [text('number'), returned.number],
        [text('supplier'), returned.supplier_name],
        [text('ref'), returned.purchase_ref],
        [text('date'), returned.date],
        [text('reason'), returned.reason],
      ],
      headings: [text('item'), text('qty'), text('cost')],
      rows: returned.lines.map(({ item_code, description, qty, unit_cost }) => [
        description || item_code,
        qty,
        unit_cost,
      ]),
      totals: owed(returned).map(([key, amount]) => [text(key), SAR(amount)]),
      signatures: [text('storekeeper'), text('accountant'), text('supplier')],
    },
    lang,
    settings,
  )
}
