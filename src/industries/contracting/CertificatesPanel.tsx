import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { ProgressCertificate } from '../../foundation/backend/schema'
import { showToast } from '../../foundation/kit/notices/toasts'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { CertificateForm } from './CertificateForm'
import { CertificateView } from './CertificateView'
import { hasOldPrices, validateCertificate } from './certificates'
import { deleteCertificate, moveCertificate, saveCertificate } from './contractSteps'
import type { ContractProps } from './ProjectContract'
import { CERTIFICATE_STATUSES, certificateFaultText, contractingText } from './texts'

/** What a project's contractor has claimed so far. */
export function CertificatesPanel(props: ContractProps) {
  const { projectId, about, items, certificates, canEdit, picker, take, ...state } = props
  const { t, lang } = useLanguage()
  const [form, setForm] = useState<{ draft?: ProgressCertificate }>()
  const [viewed, setViewed] = useState<ProgressCertificate>()
  const columns = useMemo(() => certificateColumns(lang), [lang])
  const text = (key: Parameters<typeof contractingText>[1]) => contractingText(lang, key)

  function approve(certificate: ProgressCertificate) {
    const fault = validateCertificate(certificate, items, certificates)
    if (fault) return showToast(`⚠️ ${certificateFaultText(lang, fault)}`)
    return take(moveCertificate(certificate.id, 'approved'))
  }
  const isDraft = ({ status }: ProgressCertificate) => canEdit && status === 'draft'

  return (
    <ListPage
      id="cc"
      title={text('certificates')}
      onRetry={state.onRetry}
      actions={
        canEdit && (
          <button
            type="button"
            data-testid="cc-add"
            disabled={items.length === 0}
            onClick={() => setForm({})}
            className={primaryBtnCls}
          >
            <Plus aria-hidden className="size-4" />
            {text('new_cert')}
          </button>
        )
      }
    >
      <ReportTable
        id="cc"
        title={text('certificates')}
        exportName="certificates"
        toolbar={picker}
        filters={about}
        columns={columns}
        rows={certificates}
        empty={state.loading ? t('ss_loading') : `${text('none')}${items.length === 0 ? ` ${text('boq_first')}` : ''}`}
        onRowClick={setViewed}
        rowActions={row => (
          <CrudRowActions<ProgressCertificate>
            id="cc"
            row={row}
            actions={[
              { key: 'view', label: text('view'), more: true, onClick: setViewed },
              { key: 'edit', label: text('edit'), show: isDraft, onClick: draft => setForm({ draft }) },
              {
                key: 'approve',
                label: text('approve'),
                show: isDraft,
                asks: draft => text(hasOldPrices(draft, items) ? 'confirm_old_prices' : 'confirm_approve'),
                onClick: approve,
              },
              {
                key: 'pay',
                label: text('pay'),
                show: ({ status }) => canEdit && status === 'approved',
                asks: text('confirm_pay'),
                onClick: ({ id }) => take(moveCertificate(id, 'paid')),
              },
              {
                key: 'cancel',
                label: text('cancel_cert'),
                show: isDraft,
                more: true,
                asks: true,
                onClick: ({ id }) => take(moveCertificate(id, 'cancelled')),
              },
            ]}
            onDelete={
              canEdit && ['draft', 'cancelled'].includes(row.status)
                ? ({ id }) => take(deleteCertificate(id))
                : undefined
            }
          />
        )}
      />
      <p className="text-slate-600 text-xs">{text('note')}</p>
      {viewed && <CertificateView certificate={viewed} onClose={() => setViewed(undefined)} />}
      {form && (
        <CertificateForm
          draft={form.draft}
          projectId={projectId}
          items={items}
          certificates={certificates}
          onSave={certificate => take(saveCertificate(certificate))}
          onClose={() => setForm(undefined)}
        />
      )}
    </ListPage>
  )
}

const certificateColumns = (lang: Lang): ReportColumn<ProgressCertificate>[] => [
  {
    key: 'no',
    label: contractingText(lang, 'cert_no'),
    strong: true,
    ltr: true,
    card: 'name',
    value: ({ no }) => no,
    render: ({ no }) => ltr(`#${no}`),
  },
  { key: 'cert_date', label: contractingText(lang, 'date'), type: 'date', ltr: true },
  { key: 'gross', label: contractingText(lang, 'gross'), type: 'money' },
  { key: 'retention', label: contractingText(lang, 'retention'), type: 'money' },
  { key: 'net', label: contractingText(lang, 'net'), type: 'money', card: 'figure' },
  { ...statusColumn(CERTIFICATE_STATUSES, lang), card: 'plain' },
]
