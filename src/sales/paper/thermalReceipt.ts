/*
 * Builds the page of a tax invoice for a paper roll of 58mm or 80mm, as one string of HTML.
 * Seller, currency and stored totals are worked out first, and the parts are then listed in the
 * order in which they are printed. Small helpers wrap each text in a block or in a row with an
 * amount at its end. Optional parts come out falsy when there is nothing to show, and are dropped
 * before the rest is joined.
 */
import { docLang, documentCurrency, hasAmountInWords, own, pair, sellerOf } from '../../foundation/tax/documentParts'
import { labelsIn, vatName } from '../../foundation/tax/documentWords'
import { storedTotals } from '../../foundation/tax/invoiceMaths'
import { type RollWidth, rollBodyRule, rollLengthScript, rollPageRule } from '../../foundation/tax/printLayouts'
import { invoiceKind } from '../../foundation/tax/taxDataIssues'
import { amountInArabicWords } from '../../foundation/text/arabicWords'
import { escapeHtmlText } from '../../foundation/text/html'
import { formatInt, formatMoney } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import { exchangeRows, taxableRows } from './documentAmounts'
import type { InvoicePrintModel } from './invoicePrintModel'

/**
 * Both text sizes and the side of the square code depend on the roll, as the narrow one has less
 * room for a row.
 */
const LOOK = {
  '58mm': { text: '9px', large: '12px', qr: '90px' },
  '80mm': { text: '10.5px', large: '14px', qr: '110px' },
}

/**
 * The end of a row neither shrinks nor wraps and reads left to right, so an amount stays in one
 * piece on an Arabic page too. Long text at the start of the row wraps instead.
 */
const receiptCss = (width: RollWidth) => `
@page { ${rollPageRule(`${width} auto`)} }
* { box-sizing: border-box; }
body { ${rollBodyRule(width)} color: #000;
  font: ${LOOK[width].text}/1.45 Tahoma, "Segoe UI", Arial, sans-serif; overflow-wrap: anywhere; }
hr { margin: 5px 0; border: 0; border-top: 1px dashed #000; }
.c { text-align: center; }
.big { font-size: ${LOOK[width].large}; font-weight: 900; }
.row { display: flex; justify-content: space-between; gap: 6px; }
.row > :last-child { flex: none; direction: ltr; white-space: nowrap; }
.qr svg, .qr img { display: block; width: ${LOOK[width].qr}; height: ${LOOK[width].qr}; margin: 0 auto 4px; }
`

/**
 * The content goes in as markup, so whoever calls this has to escape plain text first. Without a
 * class name the attribute is left out: 'x' gives <div>x</div>, and 'x' with 'c' gives <div
 * class="c">x</div>.
 */
const line = (content: string, className = '') => `<div${className && ` class="${className}"`}>${content}</div>`

/** The end of a row is an amount or a date. */
const row = (start: string, end: unknown, className = '') =>
  line(`<span>${start}</span><span>${escapeHtmlText(end)}</span>`, `row ${className}`.trim())

/** The tax invoice on a roll. */
export function thermalReceiptHtml(model: InvoicePrintModel & { width?: RollWidth }): string {
  // The qrHtml is put on the page as markup, unlike the other texts of the model. Without a width
  // the receipt is laid out for 80mm, which is also the only width that prints the amount in
  // words.
  const { invoice, issuedAtText = '', qrHtml = '', width = '80mm' } = model
  const lang = docLang(model.lang)
  const label = labelsIn(lang)
  const currency = documentCurrency(invoice.currency_code)
  const money = (amount: unknown) => formatMoney(amount, currency)
  // The item rows and the VAT rows come from these totals, while the grand total and its words are
  // taken from the invoice's own total.
  const priced = storedTotals(invoice)
  const { company_name, tax_number, address, phone } = sellerOf(invoice, model.settings)
  // The label is a list of texts: the page title uses just the first, and the heading on the paper
  // gets the whole list.
  const title = label(invoiceKind(invoice))

  // A missing tax number, address or phone leaves a falsy entry here, which the filter at the end
  // removes; without it, join would print a false as the word "false". Of the VAT breakdown only
  // the categories S and Z get a row.
  return [
    `<!doctype html><html dir="${lang === 'ar' ? 'rtl' : 'ltr'}" lang="${lang}"><head><meta charset="utf-8">`,
    `<title>${escapeHtmlText(`${title[0]} ${invoice.number ?? ''}`)}</title><style>${receiptCss(width)}</style>`,
    `${rollLengthScript(width)}</head><body>`,
    line(own(company_name), 'c big'),
    tax_number && line(pair(label('vatNumber'), tax_number), 'c'),
    address && line(own(address), 'c'),
    phone && line(`<bdi dir="ltr">${escapeHtmlText(phone)}</bdi>`, 'c'),
    line(`<b>${own(title)}</b>`, 'c'),
    '<hr>',
    row(pair(label('number'), invoice.number), invoice.date),
    line(own(issuedAtText)),
    invoice.customer_name && line(pair(label('customer'), shownName(invoice.customer_name, lang))),
    invoice.customer_tax_number && line(pair(label('customerVat'), invoice.customer_tax_number)),
    '<hr>',
    ...priced.lines.flatMap(item => [
      line(own(item.description)),
      row(own(`${formatInt(item.qty)} × ${money(item.unit_price)}`), money(item.subtotalAfterDiscount)),
    ]),
    '<hr>',
    ...taxableRows(priced, money, label).map(([text, amount]) => row(own(text), amount)),
    ...priced.vatBreakdown
      .filter(({ category }) => category === 'S' || category === 'Z')
      .map(({ category, rate, vat }) => row(`${own(label('vat'))} ${own(vatName(category, rate, label))}`, money(vat))),
    row(own(label('total')), money(invoice.total), 'big'),
    ...exchangeRows(invoice, label).map(([text, amount]) => row(own(text), amount)),
    width === '80mm' &&
      hasAmountInWords(lang, currency) &&
      line(pair(label('words'), amountInArabicWords(invoice.total))),
    '<hr>',
    line(qrHtml, 'qr'),
    line(own(label('thankYou')), 'c'),
    '</body></html>',
  ]
    .filter(Boolean)
    .join('')
}
