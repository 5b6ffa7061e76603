import { formatMoney } from '../text/numbers'
import { DOC_LABELS } from './docLabels'
import {
  type DocumentRecord,
  type DocumentView,
  docLang,
  documentCurrency,
  footer,
  headBand,
  pair,
  partyBox,
  sellerNotice,
  sheetHtml,
  strip,
  summary,
  wordsBox,
} from './documentParts'
import { storedTotals } from './invoiceMaths'
import type { PrintedInvoice } from './invoicePrintModel'
import { linesTable } from './linesTable'
import { applyPrintLayout } from './printLayouts'

type Text = string | null | undefined

/** What the printed note reads of a credit or debit note. */
export interface PrintedNote extends DocumentRecord {
  type?: Text
  reason?: Text
  created_at?: Text
  customer_name?: Text
  customer_tax_number?: Text
  original_invoice_number?: Text
}

export interface NotePrintModel extends DocumentView {
  note: PrintedNote
  /** The invoice that it corrects, when that is at hand. */
  invoice?: PrintedInvoice | null
}

const SIGNATURES = { ar: ['أعدّه', 'اعتمده'], en: ['Prepared by', 'Approved by'] }

/** A credit or debit note on a sheet. */
function noteDocHtml(model: NotePrintModel): string {
  const { note, invoice, settings, t, typeLabel = '' } = model
  const lang = docLang(model.lang)
  const labels = DOC_LABELS[lang]
  const isCredit = note.type === 'credit'
  const currency = documentCurrency(invoice?.currency_code || note.currency_code)
  const money = (amount: unknown) => formatMoney(amount, currency)
  const given = (value: Text) => value || t('not_provided')

  const { lines, totals } = storedTotals(note)
  const { total, vat } = totals

  return sheetHtml(`${typeLabel} ${note.number ?? ''}`, lang, isCredit ? '#e11d48' : '#1e293b', [
    sellerNotice(settings, lang),
    headBand({ ...model, number: note.number }),
    strip([
      [t('original_invoice_number'), invoice?.number || note.original_invoice_number || '-'],
      [labels.date, invoice?.date],
      [t('total_due'), invoice && money(invoice.total)],
      [`${labels.date} ${isCredit ? labels.credit : labels.debit}`, note.date],
    ]),
    '<div class="parties">',
    partyBox(t('seller_info'), [
      [t('company_name'), given(settings?.company_name)],
      [t('cr_number'), given(settings?.cr_number)],
      [t('vat_number_full'), given(settings?.tax_number)],
      [labels.phone, settings?.phone],
      [t('national_address'), settings?.address],
    ]),
    partyBox(t('buyer_info'), [
      [t('company_name'), given(note.customer_name || invoice?.customer_name)],
      [t('vat_number_full'), given(invoice?.customer_tax_number || note.customer_tax_number)],
      [t('national_address'), invoice?.customer_address],
    ]),
    '</div>',
    linesTable({ lines, currency, t, lang }),
    '<div class="lower"><div>',
    wordsBox(total, currency, lang),
    `<p class="reason">${pair(t('note_reason'), note.reason || '-')}</p></div>`,
    summary([
      [labels.taxableTotal, money(total - vat)],
      [t('vat_total'), money(vat)],
      [t('total_due'), money(isCredit ? -total : total), 'grand'],
    ]),
    `</div><div class="sign">${SIGNATURES[lang].map(name => `<div>${name}</div>`).join('')}</div>`,
    footer([settings?.company_name], [labels.footer]),
  ])
}

export const noteDocument = (layout: string, model: NotePrintModel): string =>
  applyPrintLayout(noteDocHtml(model), layout, model.note.type === 'credit' ? { accent: '#e11d48' } : {})
