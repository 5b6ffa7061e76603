import { Building2 } from 'lucide-react'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { qrSvg } from '../../foundation/tax/qrSvg'
import { useLanguage } from '../../foundation/text/language'
import type { CompanyDetails } from './companyDetails'

const QR_SIZE = 70

function companyQr(company: string, tax: string): string {
  try {
    return qrSvg(JSON.stringify({ company, tax }), QR_SIZE)
  } catch {
    return '' // More text than a code can hold.
  }
}

/** The head of an invoice as it would look with what is typed. */
export function InvoiceHeaderPreview({ details }: { details: CompanyDetails }) {
  const { t } = useLanguage()
  const { company_name: name, tax_number: taxNumber, address, logo } = details
  const qr = companyQr(name, taxNumber)
  return (
    <DashCard title={t('invoice_header_preview')} testId="settings-preview">
      <div className="flex flex-wrap items-center justify-between gap-4 rounded-lg border border-slate-200 p-4">
        {logo ? (
          <img src={logo} alt="" className="size-16 shrink-0 object-contain" />
        ) : (
          <span className="grid size-16 shrink-0 place-content-center rounded-lg bg-slate-100 text-slate-400">
            <Building2 aria-hidden className="size-7" />
          </span>
        )}
        <div className="min-w-0 grow text-sm max-sm:order-last max-sm:basis-full sm:basis-0 text-slate-600 [overflow-wrap:anywhere]">
          <p className="text-base font-semibold text-slate-900">
            <bdi>{name || t('company_name_ph')}</bdi>
          </p>
          <p>
            <bdi>{address || t('address_ph')}</bdi>
          </p>
          <p>
            {t('tax_number_label')} <bdi>{taxNumber || '—'}</bdi>
          </p>
        </div>
        {qr && (
          <img
            src={`data:image/svg+xml,${encodeURIComponent(qr)}`}
            alt="QR"
            width={QR_SIZE}
            height={QR_SIZE}
            className="shrink-0"
          />
        )}
      </div>
    </DashCard>
  )
}
