import { Building2 } from 'lucide-react'
import type { CompanySettings, SalesInvoice } from '../../foundation/backend/schema'
import { DOC_LABELS } from '../../foundation/tax/docLabels'
import { documentCurrency, hasAmountInWords } from '../../foundation/tax/documentParts'
import { storedTotals } from '../../foundation/tax/invoiceMaths'
import { TotalsBox } from '../../foundation/tax/TotalsBox'
import { amountInArabicWords } from '../../foundation/text/arabicWords'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { formatMoney } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import { grossAndDiscount } from '../paper/linesTable'
import { InvoiceSheetLines } from './InvoiceSheetLines'
import type { InvoiceDetails } from './invoiceDetails'
import { VatSummary } from './VatSummary'

interface InvoiceSheetProps {
  invoice: SalesInvoice
  settings: Partial<CompanySettings> | null
  details: InvoiceDetails
}

/** The tax invoice itself. */
export function InvoiceSheet({ invoice, settings, details }: InvoiceSheetProps) {
  const { t, lang } = useLanguage()
  const { currency } = details
  const { lines, totals, vatBreakdown } = storedTotals(invoice)
  const { gross, discount } = grossAndDiscount(lines, totals.afterDiscount)
  const { seller } = details

  return (
    <article>
      <header className="flex flex-wrap items-start justify-between gap-x-6 gap-y-4">
        <div>
          <h3 className="font-semibold text-slate-900 text-xl">{DOC_LABELS[lang][details.kind]}</h3>
          <p className="text-slate-500 text-sm">{DOC_LABELS[lang === 'ar' ? 'en' : 'ar'][details.kind]}</p>
          <p className="mt-3 font-semibold text-slate-900">{invoice.number}</p>
          <p className="text-slate-600 text-sm">
            {t('issued_at')}: <bdi dir="ltr">{details.issuedAt}</bdi>
          </p>
          {invoice.payment_method === 'credit' && invoice.due_date && (
            <p className="text-slate-600 text-sm">
              {DOC_LABELS[lang].due}: <bdi dir="ltr">{invoice.due_date}</bdi>
            </p>
          )}
          {invoice.salesperson && (
            <p data-testid="inv-sold-by" className="text-slate-600 text-sm">
              {DOC_LABELS[lang].sales}: <bdi>{shownPerson(invoice.salesperson, lang)}</bdi>
            </p>
          )}
        </div>
        <div className="flex items-center gap-4">
          {details.qrHtml && (
            <img
              id={`inv-qr-${invoice.id}`}
              src={`data:image/svg+xml,${encodeURIComponent(details.qrHtml)}`}
              alt={t('invoice_qr_note')}
              className="size-22.5"
            />
          )}
          {settings?.logo ? (
            <img src={settings.logo} alt="" className="max-h-25 max-w-25 object-contain" />
          ) : (
            <Building2 aria-hidden className="size-12 text-slate-300" />
          )}
        </div>
      </header>

      <div className="mt-5 grid gap-4 sm:grid-cols-2">
        <Party
          title={t('seller_info')}
          details={[
            [t('company_name'), seller.company_name],
            [t('national_address'), seller.address],
            [t('cr_number'), seller.cr_number],
            [t('vat_number_full'), seller.tax_number],
          ]}
        />
        <Party
          title={t('buyer_info')}
          details={[
            [t('company_name'), shownName(invoice.customer_name, lang)],
            [t('national_address'), invoice.customer_address],
            [t('customer_code'), invoice.customer_code],
            [t('vat_number_full'), invoice.customer_tax_number],
          ]}
        />
      </div>

      <InvoiceSheetLines lines={lines} currency={currency} />

      <div className="mt-5 grid items-start gap-x-6 gap-y-5 md:grid-cols-2">
        <div className="md:col-start-2">
          <TotalsBox
            id="inv"
            amounts={[
              ['subtotal', gross],
              ['invoice_discount_label', -discount],
              ['vat_total', invoice.vat_total],
              ['total_due', invoice.total],
            ]}
            currency={currency}
          />
          {details.inBooks && <ForeignAmounts invoice={invoice} inBooks={details.inBooks} />}
        </div>
        <div className="grid gap-5 md:col-start-1 md:row-start-1">
          {hasAmountInWords(lang, currency) && (
            <p data-testid="inv-words" className="text-sm">
              {DOC_LABELS.ar.words}: <strong className="font-medium">{amountInArabicWords(invoice.total)}</strong>
            </p>
          )}
          <VatSummary groups={vatBreakdown} currency={currency} />
        </div>
      </div>

      {details.qrHtml && <p className="mt-5 text-slate-500 text-xs">{t('invoice_qr_note')}</p>}
    </article>
  )
}

interface PartyProps {
  title: string
  details: [label: string, value: string | null | undefined][]
}

/** The seller or the buyer. */
function Party({ title, details }: PartyProps) {
  const { t } = useLanguage()
  return (
    <section className="rounded-xl border border-slate-200 px-4 py-3 text-sm">
      <h4 className="mb-2 font-semibold text-slate-900">{title}</h4>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-2">
        {details.map(([label, value]) => (
          <div key={label} className="min-w-0">
            <dt className="text-slate-500 text-xs">{label}</dt>
            <dd className={`break-words ${value ? 'text-slate-900' : 'text-slate-500'}`}>
              <bdi>{value || t('not_provided')}</bdi>
            </dd>
          </div>
        ))}
      </dl>
    </section>
  )
}

/** What a foreign invoice counts in the books, and at which rate. */
function ForeignAmounts({ invoice, inBooks }: { invoice: SalesInvoice; inBooks: string }) {
  const { t } = useLanguage()
  const bookCurrency = documentCurrency(invoice.functional_currency_code)
  const rate = `${invoice.currency_code} → ${bookCurrency}, ${invoice.exchange_rate_date ?? ''}`
  const rows = [
    [t('fx_rate_line'), String(invoice.exchange_rate ?? ''), rate],
    [t('fx_equiv_line'), inBooks],
    ...(invoice.vat_total_functional === null
      ? []
      : [[t('fx_functional_vat'), formatMoney(invoice.vat_total_functional, bookCurrency)]]),
  ]
  return (
    <dl data-testid="inv-fx-lines" className="mt-3 grid gap-1.5 px-5 text-slate-600 text-sm">
      {rows.map(([label, value, note]) => (
        <div key={label} className="flex justify-between gap-4">
          <dt>
            {label}{' '}
            {note && (
              <bdi dir="ltr" className="whitespace-nowrap">
                ({note})
              </bdi>
            )}
          </dt>
          <dd className="whitespace-nowrap">{value}</dd>
        </div>
      ))}
    </dl>
  )
}
