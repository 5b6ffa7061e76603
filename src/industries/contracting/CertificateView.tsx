import type { ProgressCertificate } from '../../foundation/backend/schema'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Facts } from '../../foundation/kit/Facts'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { StatusBadge } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
import type { CertificateLine } from './jsonColumns'
import { CERTIFICATE_STATUSES, contractingText } from './texts'

interface CertificateViewProps {
  certificate: ProgressCertificate
  onClose: () => void
}

/** A certificate as it was saved. */
export function CertificateView({ certificate, onClose }: CertificateViewProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof contractingText>[1]) => contractingText(lang, key)
  const { no, status, cert_date, retention_pct, lines, gross, vat, retention, advance_recovery, net, notes } =
    certificate
  return (
    <Modal open wide title={`${text('certificates')} #${no}`} onClose={onClose}>
      <div data-testid="cc-view" className="grid gap-4">
        <Facts
          rows={[
            [text('date'), cert_date],
            [text('retention_pct'), `${retention_pct}%`],
            [text('notes'), notes],
          ]}
        />
        <span>
          <StatusBadge of={CERTIFICATE_STATUSES} status={status} />
        </span>
        <DataTable cols={lineColumns(lang)} rows={lines} noSort />
        <Facts
          rows={[
            [text('gross'), SAR(gross)],
            [text('vat'), SAR(vat)],
            [text('retention'), SAR(retention)],
            [text('advance'), SAR(advance_recovery)],
            [text('net'), <strong key="net">{SAR(net)}</strong>],
          ]}
        />
      </div>
    </Modal>
  )
}

const lineColumns = (lang: Lang): ReportColumn<CertificateLine>[] => [
  { key: 'code', label: contractingText(lang, 'code'), ltr: true },
  { key: 'description', label: contractingText(lang, 'description'), strong: true, card: 'name' },
  {
    key: 'this_qty',
    label: contractingText(lang, 'this_qty'),
    text: ({ this_qty, unit }) => `${formatInt(this_qty)} ${apart(unit ?? '')}`,
  },
  {
    key: 'amount',
    label: contractingText(lang, 'amount'),
    type: 'money',
    card: 'figure',
    value: ({ this_qty, unit_price }) => this_qty * unit_price,
  },
]
