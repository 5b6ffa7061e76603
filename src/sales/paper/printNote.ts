import { openWindow, printInWindow } from '../../foundation/paper/printWindow'
import { sellerOf } from '../../foundation/tax/documentParts'
import { chosenLayout, type PrintLayout } from '../../foundation/tax/printLayouts'
import { zatcaQrValue } from '../../foundation/tax/zatcaQr'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { issueTime } from '../issueTime'
import { type NotePrintModel, noteDocument, type PrintedNote } from './noteDocument'

/** The image of a tax document's code. A document without one is better than none. */
async function qrImage(value: string): Promise<string> {
  try {
    const { qrSvg } = await import('../../foundation/tax/qrSvg')
    return qrSvg(value, 90)
  } catch {
    return ''
  }
}

/** Prints a credit or debit note in a window of its own; nothing happens when the browser refuses the window. */
export async function printNoteWindow(
  note: PrintedNote & { vat?: number | string | null },
  invoice: NotePrintModel['invoice'],
  settings: NotePrintModel['settings'],
  lang = 'ar',
  layout: PrintLayout = chosenLayout('note'),
): Promise<void> {
  // The browser allows a new window only right after the click, so it is opened before the code is drawn.
  const opened = openWindow({ width: 850, height: 1100 })
  if (!opened) return
  const issued = issueTime(note)
  const vat_total = note.vat_total ?? note.vat
  const { company_name, tax_number } = sellerOf(note, settings)
  const value = zatcaQrValue({
    sellerName: company_name,
    vatNumber: tax_number,
    timestamp: issued.toISOString(),
    total: note.total,
    vatTotal: vat_total,
  })
  const html = noteDocument(layout, {
    note: { ...note, vat_total },
    invoice,
    settings,
    lang,
    issuedAtText: riyadhTimestamp(issued),
    qrHtml: await qrImage(value),
  })
  printInWindow(opened, html, 300)
}
