import type { Lang } from '../text/language'
import { shownPerson } from '../text/names'
import { formatInt, formatMoney, num } from '../text/numbers'
import { DOC_LABELS } from './docLabels'
import {
  cell,
  docLang,
  documentCurrency,
  footer,
  headBand,
  own,
  partyBox,
  type SummaryRow,
  sellerNotice,
  sheetHtml,
  strip,
  summary,
  table,
  wordsBox,
} from './documentParts'
import { type InvoiceTotals, storedTotals } from './invoiceMaths'
import type { InvoicePrintModel, LinkedNote, PrintedInvoice } from './invoicePrintModel'
import { grossOf, linesTable } from './linesTable'
import { paymentMethodName } from './paymentMethods'

type Money = (amount: unknown) => string
type Labels = (typeof DOC_LABELS)['ar']

const COLOUR = '#0F52BA'

function detailsStrip(invoice: PrintedInvoice, lang: Lang): string {
  const labels = DOC_LABELS[lang]
  const isCredit = invoice.payment_method === 'credit'
  return strip(
    [
      [labels.date, invoice.date],
      [labels.supply, invoice.supply_date || invoice.date],
      [labels.cur, documentCurrency(invoice.currency_code)],
      [labels.method, paymentMethodName(invoice.payment_method, lang)],
      [labels.due, isCredit && invoice.due_date],
      [labels.ref, invoice.payment_ref],
      [labels.sales, invoice.salesperson && shownPerson(invoice.salesperson, lang)],
      [labels.items, String(invoice.items?.length ?? 0)],
    ],
    isCredit ? `<b class="badge due">${labels.onCredit}</b>` : `<b class="badge">${labels.paidNow}</b>`,
  )
}

function partyBoxes({ invoice, settings, t }: InvoicePrintModel, labels: Labels): string {
  const given = (value: unknown) => value || t('not_provided')
  const seller = partyBox(t('seller_info'), [
    [t('company_name'), given(settings?.company_name)],
    [t('national_address'), given(settings?.address)],
    [t('cr_number'), given(settings?.cr_number)],
    [t('vat_number_full'), given(settings?.tax_number)],
    [labels.phone, settings?.phone],
  ])
  const buyer = partyBox(t('buyer_info'), [
    [t('company_name'), given(invoice.customer_name)],
    [t('national_address'), given(invoice.customer_address)],
    [t('customer_code'), given(invoice.customer_code)],
    [t('vat_number_full'), given(invoice.customer_tax_number)],
  ])
  return `<div class="parties">${seller}${buyer}</div>`
}

const vatTable = (groups: InvoiceTotals['vatBreakdown'], money: Money, labels: Labels): string =>
  `<h3>${labels.vatSummary}</h3>${table(
    'mini',
    [labels.rate, labels.taxable, labels.vat],
    groups.map(
      ({ rate, taxable, vat }) => cell(`${formatInt(rate)}%`, 'n') + cell(money(taxable), 'n') + cell(money(vat), 'n'),
    ),
  )}`

/** Credit notes take from the invoice, all others add to it. */
const signedTotal = (note: LinkedNote): number => (note.type === 'credit' ? -num(note.total) : num(note.total))

function notesTable(notes: LinkedNote[], money: Money, labels: Labels): string {
  if (!notes.length) return ''
  const rows = notes.map(note =>
    [
      cell(note.number, 'n'),
      cell(note.date, 'n'),
      cell(note.type === 'credit' ? labels.credit : labels.debit),
      cell(note.reason, 'item'),
      cell(money(signedTotal(note)), 'n strong'),
    ].join(''),
  )
  return `<h3>${labels.notes}</h3>${table('mini', [], rows)}`
}

function exchangeRows({ invoice, t, fxEquivText = '' }: InvoicePrintModel): SummaryRow[] {
  const { currency_code, functional_currency_code, exchange_rate, exchange_rate_date } = invoice
  const currency = documentCurrency(currency_code)
  if (currency === documentCurrency(functional_currency_code)) return []
  const rate = `${currency} → ${functional_currency_code ?? ''}, ${exchange_rate_date ?? ''}`
  return [
    [`${t('fx_rate_line')} (${rate})`, String(exchange_rate ?? '')],
    [t('fx_equiv_line'), fxEquivText],
  ]
}

/** The tax invoice on a sheet, simplified or standard. */
export function invoiceA4Html(model: InvoicePrintModel): string {
  const { invoice, settings, t, typeLabel = '' } = model
  const lang = docLang(model.lang)
  const labels = DOC_LABELS[lang]
  const currency = documentCurrency(invoice.currency_code)
  const money: Money = amount => formatMoney(amount, currency)

  const priced = storedTotals(invoice)
  const gross = priced.lines.reduce((sum, line) => sum + grossOf(line), 0)
  const taxable = priced.totals.afterDiscount
  const notes = model.notes?.filter(note => note.invoice_id === invoice.id) ?? []
  const netAfterNotes = notes.reduce((sum, note) => sum + signedTotal(note), num(invoice.total))

  return sheetHtml(`${typeLabel} ${invoice.number ?? ''}`, lang, COLOUR, [
    sellerNotice(settings, lang),
    headBand({ ...model, number: invoice.number, subtitle: t('tax_invoice_en') }),
    detailsStrip(invoice, lang),
    partyBoxes(model, labels),
    linesTable({ lines: priced.lines, currency, t, lang, detailed: true }),
    '<div class="lower"><div>',
    wordsBox(invoice.total, currency, lang),
    vatTable(priced.vatBreakdown, money, labels),
    notesTable(notes, money, labels),
    '</div>',
    summary([
      [labels.gross, money(gross)],
      [labels.disc, money(-Math.max(0, gross - taxable))],
      [labels.taxableTotal, money(taxable)],
      [t('vat_total'), money(invoice.vat_total)],
      [t('total_due'), money(invoice.total), 'grand'],
      ...(notes.length ? [[labels.netAfter, money(netAfterNotes)] satisfies SummaryRow] : []),
      ...exchangeRows(model),
    ]),
    '</div>',
    settings?.invoice_terms
      ? `<section class="terms"><h3>${labels.terms}</h3>${own(settings.invoice_terms)}</section>`
      : '',
    footer([settings?.company_name, settings?.phone], [labels.thanks], [labels.footer]),
  ])
}
