/*
 * Shows one saved invoice in a dialog, with its data issues, its sheet and its notes, and offers
 * printing and, where allowed, a note or a cancellation. The details are worked out once from
 * invoice and settings; they decide which layouts are offered and feed the sheet. Both inner
 * dialogs store their note through the same function, which reports success and hands the result
 * back to them. Since the open view is keyed by the invoice's id, another invoice starts without
 * the layout picked or the dialog opened for the former one.
 */
import { Ban, FileDown, FilePen, Printer } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { CompanySettings, InvoiceNote, SalesInvoice } from '../foundation/backend/schema'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { tellSaved } from '../foundation/kit/notices/toasts'
import { dialogBarCls, primaryBtnCls, secondaryBtnCls } from '../foundation/kit/theme'
import { chosenLayout, layoutsFor, type PrintLayout, saveLayoutChoice } from '../foundation/tax/printLayouts'
import { buyerDataIssues, sellerDataIssues } from '../foundation/tax/taxDataIssues'
import { useLanguage } from '../foundation/text/language'
import { DataIssues } from './DataIssues'
import { InvoiceNoteDialog } from './InvoiceNoteDialog'
import { canCancelInvoice } from './invoiceNote/invoiceNotes'
import { CancelInvoiceDialog } from './invoiceView/CancelInvoiceDialog'
import { InvoiceNotes } from './invoiceView/InvoiceNotes'
import { InvoiceSheet } from './invoiceView/InvoiceSheet'
import { invoiceDetails } from './invoiceView/invoiceDetails'
import { PrintLayoutPicker } from './PrintLayoutPicker'
import { printInvoice } from './paper/printInvoice'
import type { InvoiceNoteDraft } from './posting'

interface InvoiceViewerProps {
  /** Nothing is shown without one. */
  invoice: SalesInvoice | null
  /**
   * Goes into the details, the sheet, the notes and the print alike, so that the paper and the
   * screen rest on the same settings.
   */
  settings: Partial<CompanySettings> | null
  onClose: () => void
  /** All notes of the company; the view picks the invoice's own. */
  invoiceNotes?: InvoiceNote[]
  /** Stores a note; null when it wasn't stored. Without it the invoice can only be read and printed. */
  onIssueNote?: (invoice: SalesInvoice, note: InvoiceNoteDraft) => Promise<InvoiceNote | null>
  /** Given where the user may not give money back: requests a return instead. */
  onRequestReturn?: (invoice: SalesInvoice, note: InvoiceNoteDraft) => unknown
  /**
   * The right alone doesn't show the button: onIssueNote must be given too, and the invoice's
   * notes must still allow a cancellation. Left out, it counts as false.
   */
  canCancel?: boolean
}

/** A saved invoice as its customer gets it, and all that can still be done with it. */
export const InvoiceViewer = ({ invoice, ...view }: InvoiceViewerProps) =>
  invoice ? <OpenInvoice key={invoice.id} invoice={invoice} {...view} /> : null

/**
 * One constant array, so that a missing prop is the same value on each render. A literal [] as the
 * default would be a new array each time and look like a change to whatever compares it.
 */
const NO_NOTES: InvoiceNote[] = []

function OpenInvoice(props: InvoiceViewerProps & { invoice: SalesInvoice }) {
  const { invoice, settings, onClose, invoiceNotes = NO_NOTES, onIssueNote, onRequestReturn, canCancel = false } = props
  const { t, lang } = useLanguage()
  // Stays undefined until the user picks a layout here; until then the device's kept choice
  // applies.
  const [chosen, setChosen] = useState<PrintLayout>()
  // One value for both dialogs, so they can't be open together; undefined means neither.
  const [open, setOpen] = useState<'note' | 'cancel'>()

  // Recalculated when either object is replaced, not when one is changed in place.
  const details = useMemo(() => invoiceDetails(invoice, settings), [invoice, settings])
  // A simplified invoice may also go on receipt rolls; a standard one is offered fewer layouts.
  const layouts = layoutsFor('invoice', { simplified: details.kind === 'simplified' })
  // The kept choice is matched against the layouts allowed here: a roll layout kept from a
  // simplified invoice gives way to classic on a standard one.
  const layout = chosen ?? chosenLayout('invoice', layouts)

  // Both steps are needed: the state changes the picker and the print at once, and the saved
  // choice is what the next invoice opens with.
  function choose(layout: PrintLayout) {
    setChosen(layout)
    saveLayoutChoice('invoice', layout)
  }

  // Serves the print button and the PDF button alike. It takes all the notes it was given and the
  // layout that the picker shows at that moment.
  const print = () => printInvoice(invoice, { settings, notes: invoiceNotes, lang }, layout)

  // The inner dialogs rely on the returned value: null tells them that nothing was stored, and the
  // cancellation then stays open with its reason. The success message therefore appears only for a
  // stored note.
  async function issue(note: InvoiceNoteDraft) {
    // A missing onIssueNote yields undefined, which is turned into the same null as a note that
    // wasn't stored.
    const saved = (await onIssueNote?.(invoice, note)) ?? null
    if (saved) tellSaved(saved.number ?? '')
    return saved
  }

  return (
    <Modal open wide title={`${t('invoice_view_title')} — ${invoice.number ?? ''}`} onClose={onClose}>
      <DataIssues
        issues={[...sellerDataIssues(details.seller), ...buyerDataIssues(invoice)]}
        testId="inv-zatca-warning"
        className="mb-4"
      />
      <p className="mb-5 rounded-lg bg-slate-50 px-4 py-3 text-slate-600 text-sm">{t('locked_invoice_note')}</p>
      <InvoiceSheet invoice={invoice} settings={settings} details={details} />
      <InvoiceNotes invoice={invoice} settings={settings} notes={invoiceNotes} currency={details.currency} />
      <div className={`${dialogBarCls} overflow-x-auto whitespace-nowrap *:shrink-0`}>
        <button type="button" data-testid="inv-print" onClick={print} className={primaryBtnCls}>
          <Printer aria-hidden className="size-4" />
          {t('print_invoice')}
        </button>
        <button type="button" data-testid="inv-pdf" onClick={print} className={secondaryBtnCls}>
          <FileDown aria-hidden className="size-4" />
          {t('export_pdf')}
        </button>
        <PrintLayoutPicker doc="invoice" value={layout} allowed={layouts} onChange={choose} lang={lang} />
        {onIssueNote && (
          <button type="button" data-testid="inv-note" onClick={() => setOpen('note')} className={secondaryBtnCls}>
            <FilePen aria-hidden className="size-4" />
            {t('issue_note')}
          </button>
        )}
        {onIssueNote && canCancel && canCancelInvoice(invoice, invoiceNotes) && (
          <button
            type="button"
            data-testid="cancel-invoice-btn"
            onClick={() => setOpen('cancel')}
            className={`${secondaryBtnCls} text-rose-700!`}
          >
            <Ban aria-hidden className="size-4" />
            {t('cancel_invoice')}
          </button>
        )}
        <button type="button" onClick={onClose} className={`${secondaryBtnCls} ms-auto`}>
          {t('close')}
        </button>
      </div>
      {open === 'note' && (
        <InvoiceNoteDialog
          invoice={invoice}
          existingNotes={invoiceNotes}
          onIssue={issue}
          onRequest={onRequestReturn && (note => onRequestReturn(invoice, note))}
          onClose={() => setOpen(undefined)}
        />
      )}
      {open === 'cancel' && (
        <CancelInvoiceDialog
          invoice={invoice}
          notes={invoiceNotes}
          onIssue={issue}
          onClose={() => setOpen(undefined)}
        />
      )}
    </Modal>
  )
}
