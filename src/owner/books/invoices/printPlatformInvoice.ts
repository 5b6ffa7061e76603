import { keyValueRowsHtml, letterheadHtml } from '../../../foundation/paper/letterhead'
import { openWindow, printInWindow } from '../../../foundation/paper/printWindow'
import { zatcaQrValue } from '../../../foundation/tax/zatcaQr'
import { escapeHtmlText } from '../../../foundation/text/html'
import { inBoth } from '../../../foundation/text/labelIn'
import type { Lang } from '../../../foundation/text/language'
import { moduleTexts } from '../../../foundation/text/moduleTexts'
import { formatAmount } from '../../../foundation/text/numbers'
import { PAYMENT_METHODS } from '../../ledger/texts'
import { planName } from '../../plans'
import type { ListedInvoice } from '../jsonColumns'
import { publisherLetterhead } from '../publisherLetterhead'

const printText = moduleTexts({
  inv: ['فاتورة ضريبية', 'Tax invoice'],
  cn: ['إشعار دائن', 'Credit note'],
  invS: ['فاتورة', 'Invoice'],
  no: ['الرقم', 'No.'],
  date: ['التاريخ', 'Date'],
  status: ['الحالة', 'Status'],
  orig: ['مرتبط بالفاتورة', 'Against invoice'],
  reason: ['السبب', 'Reason'],
  buyer: ['بيانات العميل', 'Customer'],
  name: ['الاسم', 'Name'],
  email: ['البريد', 'Email'],
  vat: ['الرقم الضريبي', 'VAT number'],
  cr: ['السجل التجاري', 'CR number'],
  addr: ['العنوان', 'Address'],
  desc: ['الوصف', 'Description'],
  period: ['الفترة', 'Period'],
  net: ['الصافي', 'Net'],
  vatp: ['ضريبة القيمة المضافة', 'VAT'],
  total: ['الإجمالي', 'Total'],
  paid: ['مدفوعة', 'Paid'],
  unpaid: ['غير مدفوعة', 'Unpaid'],
  void: ['ملغاة', 'Void'],
  method: ['طريقة الدفع', 'Payment method'],
  ref: ['المرجع', 'Reference'],
})

/** The printed invoice or credit note; `qr` is the image of its code. */
export function platformInvoiceHtml(invoice: ListedInvoice, lang: Lang, qr: string): string {
  const text = (key: Parameters<typeof printText>[1]) => inBoth(lang, one => printText(one, key))
  const isNote = invoice.kind === 'credit_note'
  const status = invoice.status === 'void' ? 'void' : isNote ? null : invoice.status === 'paid' ? 'paid' : 'unpaid'
  const money = (amount: number) => `<span dir="ltr">${formatAmount(amount)} SAR</span>`
  const table = (pairs: Parameters<typeof keyValueRowsHtml>[0]) => {
    const rows = keyValueRowsHtml(pairs)
    return rows && `<table>${rows}</table>`
  }
  const vat = `${text('vatp')} <bdi dir="ltr">${invoice.vat_percent}%</bdi>`
  const heads = [text('desc'), text('period'), text('net'), vat, text('total')]
  // The plan stands there by its key, which is no word for people.
  const description = invoice.plan
    ? invoice.description.replace(`— ${invoice.plan}`, `— ${planName(lang, invoice.plan)}`)
    : invoice.description
  const period = [invoice.period_start, invoice.period_end].filter(Boolean).join(' → ')
  const method = Object.entries(PAYMENT_METHODS).find(([key]) => key === invoice.payment_method)?.[1]
  const body = [
    table([
      [text('no'), invoice.number],
      [text('date'), invoice.issue_date],
      [text('status'), status && text(status)],
      [text('orig'), invoice.original_number],
      [text('reason'), isNote ? invoice.note : null],
    ]),
    `<h3>${text('buyer')}</h3>`,
    table([
      [text('name'), invoice.customer_name],
      [text('email'), invoice.customer_email],
      [text('vat'), invoice.customer_vat],
      [text('cr'), invoice.customer_cr],
      [text('addr'), invoice.customer_address],
    ]),
    `<table><thead><tr>${heads.map(head => `<th>${head}</th>`).join('')}</tr></thead><tr>`,
    `<td>${escapeHtmlText(description)}</td><td><span dir="ltr">${period}</span></td><td>${money(invoice.net)}</td>`,
    `<td>${money(invoice.vat)}</td><td><b>${money(invoice.total)}</b></td></tr></table>`,
    table([
      [text('method'), method ? inBoth(lang, one => method[one]) : invoice.payment_method],
      [text('ref'), invoice.payment_ref],
    ]),
    `<div style="display:flex;gap:24px;align-items:center;break-inside:avoid">${qr}<table>`,
    `<tr><td class="k">${text('net')}</td><td>${money(invoice.net)}</td></tr>`,
    `<tr><td class="k">${vat}</td><td>${money(invoice.vat)}</td></tr>`,
    `<tr class="total"><td>${text('total')}</td><td>${money(isNote ? -invoice.total : invoice.total)}</td></tr>`,
    '</table></div>',
  ]
  const letterhead = publisherLetterhead(invoice.seller, lang)
  return letterheadHtml({
    title: text(isNote ? 'cn' : invoice.vat_percent > 0 ? 'inv' : 'invS'),
    settings: {
      ...letterhead,
      company_name: [...new Set([letterhead.company_name, invoice.seller?.name_ar])].filter(Boolean).join(' / '),
    },
    body: body.join(''),
    lang,
    bilingual: true,
    footer: invoice.number,
  })
}

/** What the code of an invoice or a credit note says. */
export const platformInvoiceCode = ({ seller, issue_date, total, vat }: ListedInvoice): string =>
  zatcaQrValue({
    sellerName: seller?.name_ar || seller?.name_en,
    vatNumber: seller?.vat_number,
    timestamp: `${issue_date}T00:00:00Z`,
    total,
    vatTotal: vat,
  })

/** Prints an invoice or a credit note; false when the browser refused the window. */
export async function printPlatformInvoice(invoice: ListedInvoice, lang: Lang): Promise<boolean> {
  // The browser allows a new window only right after the click, so it is opened before the code is drawn.
  const opened = openWindow({ width: 900, height: 800 })
  if (!opened) return false
  // The code is that of tax invoices. Before the operator was registered there were none.
  const qr = invoice.seller?.vat_number
    ? await import('../../../foundation/tax/qrSvg')
        .then(({ qrSvg }) => qrSvg(platformInvoiceCode(invoice), 96))
        .catch(() => '')
    : ''
  printInWindow(opened, platformInvoiceHtml(invoice, lang, qr), 350)
  return true
}
