import { Printer } from 'lucide-react'
import type { CompanySettings, InvoiceNote, SalesInvoice } from '../../foundation/backend/schema'
import { Badge } from '../../foundation/kit/Badge'
import { iconBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatMoney, num } from '../../foundation/text/numbers'
import { invoiceNotesSummary } from '../invoiceNote/invoiceNotes'
import { printNoteWindow } from '../paper/printNote'

interface InvoiceNotesProps {
  invoice: SalesInvoice
  settings: Partial<CompanySettings> | null
  notes: InvoiceNote[]
  currency: string
}

/** The credit and debit notes of an invoice, and what they leave of it. */
export function InvoiceNotes({ invoice, settings, notes, currency }: InvoiceNotesProps) {
  const { t, lang } = useLanguage()
  const { notes: own, creditTotal, debitTotal, netAdjustment } = invoiceNotesSummary(invoice.id, notes)
  return (
    <section className="mt-6 border-slate-200 border-t pt-5">
      <div className="flex flex-wrap items-baseline gap-x-4">
        <h3 className="font-semibold text-slate-900">
          {t('notes_on_invoice')}
          {own.length > 0 && ` (${own.length})`}
        </h3>
        {creditTotal + debitTotal > 0 && (
          <p className={`ms-auto text-sm ${netAdjustment < 0 ? 'text-rose-700' : ''}`}>
            {t('net_after_notes')}: {formatMoney(num(invoice.total) + netAdjustment, currency)}
          </p>
        )}
      </div>
      {own.length === 0 && <p className="mt-2 text-slate-500 text-sm">{t('no_notes_yet')}</p>}
      <ul className="mt-2 grid grid-cols-[1fr_auto_auto] sm:grid-cols-[auto_1fr_auto_auto] gap-x-3 divide-y divide-slate-100">
        {own.map(note => {
          const isCredit = note.type === 'credit'
          const kind = t(isCredit ? 'credit_note' : 'debit_note')
          return (
            <li key={note.id} className="col-span-full grid grid-cols-subgrid items-center py-2 text-sm">
              <span>
                <Badge tone={isCredit ? 'risk' : 'info'} text={`${kind} · ${note.number ?? ''}`} />
              </span>
              <span className="max-sm:row-start-2">{note.date}</span>
              <span className="text-right">{ltr(`${isCredit ? '-' : '+'}${formatMoney(note.total, currency)}`)}</span>
              <button
                type="button"
                title={t('print')}
                aria-label={`${t('print')}: ${note.number ?? ''}`}
                onClick={() => printNoteWindow(note, invoice, settings, lang)}
                className={iconBtnCls}
              >
                <Printer aria-hidden className="size-4" />
              </button>
            </li>
          )
        })}
      </ul>
    </section>
  )
}
