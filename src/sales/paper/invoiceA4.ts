import {
  cell,
  type DocumentSettings,
  docLang,
  documentCurrency,
  footer,
  headBand,
  own,
  partyBox,
  type SummaryRow,
  sellerNotice,
  sellerOf,
  sheetHtml,
  strip,
  summary,
  table,
  wordsBox,
} from '../../foundation/tax/documentParts'
import { type Labels, labelsIn, vatName } from '../../foundation/tax/documentWords'
import { type InvoiceTotals, storedTotals } from '../../foundation/tax/invoiceMaths'
import { paymentMethodName, shownPaymentRef } from '../../foundation/tax/paymentMethods'
import { invoiceKind } from '../../foundation/tax/taxDataIssues'
import { labelIn } from '../../foundation/text/labelIn'
import type { Lang } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { formatMoney, num } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import { exchangeRows, taxableRows } from './documentAmounts'
import type { InvoicePrintModel, LinkedNote, PrintedInvoice } from './invoicePrintModel'
import { grossAndDiscount, linesTable } from './linesTable'

type Money = (amount: unknown) => string

const COLOUR = '#0F52BA'

function detailsStrip(invoice: PrintedInvoice, lang: Lang, label: Labels): string {
  const isCredit = invoice.payment_method === 'credit'
  return strip(
    [
      [label('date'), invoice.date],
      [label('supply'), invoice.supply_date || invoice.date],
      [label('cur'), documentCurrency(invoice.currency_code)],
      [label('method'), invoice.payment_method && labelIn(lang, one => paymentMethodName(invoice.payment_method, one))],
      [label('due'), isCredit && invoice.due_date],
      [label('ref'), shownPaymentRef(invoice.payment_ref)],
      [label('sales'), invoice.salesperson && shownPerson(invoice.salesperson, lang)],
      [label('items'), String(invoice.items?.length ?? 0)],
    ],
    isCredit ? `<b class="badge due">${own(label('onCredit'))}</b>` : `<b class="badge">${own(label('paidNow'))}</b>`,
  )
}

function partyBoxes(invoice: PrintedInvoice, company: DocumentSettings, lang: Lang, label: Labels): string {
  const given = (value: unknown) => value || label('not_provided')
  const seller = partyBox(label('seller_info'), [
    [label('company_name'), given(company.company_name)],
    [label('national_address'), given(company.address)],
    [label('cr_number'), given(company.cr_number)],
    [label('vat_number_full'), given(company.tax_number)],
    [label('phone'), company.phone],
  ])
  const buyer = partyBox(label('buyer_info'), [
    [label('company_name'), given(shownName(invoice.customer_name, lang))],
    [label('national_address'), given(invoice.customer_address)],
    [label('customer_code'), given(invoice.customer_code)],
    [label('vat_number_full'), given(invoice.customer_tax_number)],
  ])
  return `<div class="parties">${seller}${buyer}</div>`
}

const vatTable = (groups: InvoiceTotals['vatBreakdown'], money: Money, label: Labels): string =>
  `<h3>${own(label('vatSummary'))}</h3>${table(
    'mini',
    [label('rate'), label('taxable'), label('vat')],
    groups.map(
      ({ category, rate, taxable, vat }) =>
        cell(vatName(category, rate, label), 'tax') + cell(money(taxable), 'n') + cell(money(vat), 'n'),
    ),
  )}`

/** Credit notes take from the invoice, all others add to it. */
const signedTotal = (note: LinkedNote): number => (note.type === 'credit' ? -num(note.total) : num(note.total))

function notesTable(notes: LinkedNote[], money: Money, label: Labels): string {
  if (!notes.length) return ''
  const rows = notes.map(note =>
    [
      cell(note.number, 'n'),
      cell(note.date, 'n'),
      cell(label(note.type === 'credit' ? 'credit' : 'debit')),
      cell(note.reason, 'item'),
      cell(money(signedTotal(note)), 'n strong'),
    ].join(''),
  )
  return `<h3>${own(label('notes'))}</h3>${table('mini', [], rows)}`
}

/** The tax invoice on a sheet, simplified or standard. */
export function invoiceA4Html(model: InvoicePrintModel): string {
  const { invoice } = model
  const lang = docLang(model.lang)
  const label = labelsIn(lang)
  const company = sellerOf(invoice, model.settings)
  const currency = documentCurrency(invoice.currency_code)
  const money: Money = amount => formatMoney(amount, currency)

  const priced = storedTotals(invoice)
  const { gross, discount } = grossAndDiscount(priced.lines, priced.totals.afterDiscount)
  const notes = model.notes?.filter(note => note.invoice_id === invoice.id) ?? []
  const netAfterNotes = notes.reduce((sum, note) => sum + signedTotal(note), num(invoice.total))
  const title = label(invoiceKind(invoice))

  const totals = [
    '<div class="lower"><div>',
    wordsBox(invoice.total, currency, lang),
    vatTable(priced.vatBreakdown, money, label),
    notesTable(notes, money, label),
    '</div>',
    summary([
      [label('gross'), money(gross)],
      [label('disc'), money(-discount)],
      ...taxableRows(priced, money, label),
      [label('vat_total'), money(invoice.vat_total)],
      [label('total_due'), money(invoice.total), 'grand'],
      ...(notes.length ? [[label('netAfter'), money(netAfterNotes)] satisfies SummaryRow] : []),
      ...exchangeRows(invoice, label),
    ]),
    '</div>',
  ]
  const terms = company.invoice_terms
  const foot = footer([company.company_name, company.phone], [label('thanks')], [label('footer')])

  return sheetHtml(`${title[0]} ${invoice.number ?? ''}`, lang, COLOUR, [
    sellerNotice(company, lang),
    headBand({ ...model, title, number: invoice.number, issuedAt: label('issued_at') }),
    detailsStrip(invoice, lang, label),
    partyBoxes(invoice, company, lang, label),
    // Terms can be long, and go on over pages by themselves.
    linesTable({ lines: priced.lines, currency, label, detailed: true, end: terms ? totals : [...totals, foot] }),
    terms ? `<section class="terms"><h3>${own(label('terms'))}</h3>${own(terms)}</section>${foot}` : '',
  ])
}
