/*
 * A dialog that lists every row of hiring_requests, whatever its status, and offers the steps that
 * fit the status: approve or reject while pending, edit or close once approved, read the reason
 * once rejected. Decisions, link edits and PDF uploads all end in change, which writes a patch,
 * confirms it and then calls onChanged so that the opener can refresh. Input refused before
 * writing never reaches change; it sets fault, which is shown above the list.
 */
import { FileUp } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Vacancy } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { canManageRecord } from '../../foundation/collaboration/canManageRecord'
import { CardSkeleton, HubEmptyState } from '../../foundation/collaboration/cards'
import { isHttpsUrl, isPdfDataUrl } from '../../foundation/collaboration/hubContent'
import { useSignedIn } from '../../foundation/collaboration/useSignedIn'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { Badge, type BadgeTone } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { groupBy } from '../../foundation/perList'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { SAR } from '../../foundation/text/numbers'
import { ConfirmDeleteButton } from '../ConfirmDeleteButton'
import { Applications } from './Applications'
import { PendingRequest } from './PendingRequest'
import { useExtendedVacancies } from './useExtendedVacancies'
import { vacancyDecision } from './vacancy'

/**
 * The Record type requires a tone for each status, so adding a status to Vacancy fails to compile
 * here until it has one.
 */
const TONES: Record<Vacancy['status'], BadgeTone> = {
  pending_hr: 'warn',
  approved: 'good',
  rejected: 'risk',
  closed: 'off',
}
const buttonCls = `${secondaryBtnCls} ${compactBtnCls}`
/**
 * The exclamation mark makes this padding win over the one in inputCls, whatever order the two
 * rules have in the stylesheet.
 */
const fieldCls = `${inputCls} min-w-0 max-w-80 grow basis-48 py-1.5!`

interface HiringManagementProps {
  /** After something was written. */
  onChanged: () => Promise<unknown>
  /**
   * Closes the dialog; the onClose of PublishedVacancy further down closes a vacancy instead.
   */
  onClose: () => void
}

/** Human resources decide on what the departments ask for, and keep what is published. */
export function HiringManagement({ onChanged, onClose }: HiringManagementProps) {
  const { t, lang } = useLanguage()
  const me = useSignedIn()
  // Handed on to vacancyDecision with each decision, since the patch it builds depends on it.
  const extended = useExtendedVacancies()
  const { rows, loading, updateRow, deleteRow } = useSharedTable('hiring_requests')
  const { rows: applications } = useSharedTable('job_applications')
  // Holds a text key, not a sentence, so the notice follows the current language. One fault serves
  // the whole dialog and does not tell which vacancy it came from.
  const [fault, setFault] = useState<'vac_bad_url' | 'vac_bad_pdf' | null>(null)
  // Grouped once per change of the applications instead of searched for each vacancy. A vacancy
  // nobody applied for has no entry, so get returns undefined below and its Applications block is
  // left out.
  const applied = useMemo(() => groupBy(applications, ({ hiring_id }) => hiring_id), [applications])

  // Clears an earlier fault first, so an old message does not stay beside a newer attempt. When
  // updateRow gives a falsy result it stops there: no confirmation appears and the opener is not
  // told to refresh.
  async function change({ id, job_title }: Vacancy, patch: Partial<Vacancy>) {
    setFault(null)
    if (!(await updateRow(id, patch))) return
    tellSaved(job_title)
    await onChanged()
  }
  // Turns a status into a patch with vacancyDecision, signed with the user's name, and sends it
  // the same way as other edits. A reason is passed only when rejecting.
  const decide = (vacancy: Vacancy, status: Vacancy['status'], reason?: string) =>
    change(vacancy, vacancyDecision(status, me.name, { reason, extended }))

  return (
    <Modal open wide title={t('vac_manage')} onClose={onClose}>
      {fault && (
        <Notice tone="risk" role="alert" testId="hr-error" className="mb-3">
          {t(fault)}
        </Notice>
      )}
      {rows.length === 0 && (loading ? <CardSkeleton /> : <HubEmptyState text={t('vac_empty')} art="jobs/jobs" />)}
      <div className="divide-y divide-slate-200">
        {rows.map(vacancy => {
          const { id, job_title, department, requested_by_name, target_salary, status, rejection_reason } = vacancy
          const received = applied.get(id)
          return (
            <section key={id} data-testid={`hr-${id}`} className="grid gap-2 py-3 text-sm">
              <div className="flex items-start gap-3">
                <div className="min-w-0 grow">
                  <h3 className="break-words font-medium text-slate-900">
                    <bdi>{job_title}</bdi> · <bdi>{department}</bdi>
                  </h3>
                  <p className="break-words text-slate-600 text-xs leading-5">
                    {t('vac_requested_by')}: <bdi>{shownPerson(requested_by_name, lang)}</bdi>
                    {!!target_salary && ` · ${t('vac_salary')}: ${SAR(target_salary)}`}
                  </p>
                </div>
                <span data-testid={`hr-status-${id}`}>
                  <Badge tone={TONES[status]} text={t(`vac_status_${status}`)} />
                </span>
                {canManageRecord(me, vacancy) && (
                  <ConfirmDeleteButton
                    id={`hr-${id}`}
                    onDelete={async () => (await deleteRow(id)) && (await onChanged())}
                  />
                )}
              </div>
              {received && <Applications id={id} received={received} />}
              {status === 'pending_hr' && (
                <PendingRequest
                  vacancy={vacancy}
                  onApprove={() => decide(vacancy, 'approved')}
                  onReject={reason => decide(vacancy, 'rejected', reason)}
                />
              )}
              {status === 'approved' && (
                <PublishedVacancy
                  vacancy={vacancy}
                  onChange={patch => change(vacancy, patch)}
                  onClose={() => decide(vacancy, 'closed')}
                  onFault={setFault}
                />
              )}
              {status === 'rejected' && rejection_reason && (
                <p className="break-words text-rose-800">
                  {t('vac_status_rejected')}: <bdi>{rejection_reason}</bdi>
                </p>
              )}
            </section>
          )
        })}
      </div>
    </Modal>
  )
}

interface PublishedVacancyProps {
  vacancy: Vacancy
  onChange: (patch: Partial<Vacancy>) => Promise<unknown>
  /**
   * Ends the vacancy by setting its status to closed; it runs after the row's button was
   * confirmed.
   */
  onClose: () => Promise<unknown>
  onFault: (fault: 'vac_bad_url' | 'vac_bad_pdf') => void
}

/**
 * Reads a file into a data URL. It listens to loadend, which fires after success and failure
 * alike, so the promise settles either way: a failed read leaves result null and resolves to an
 * empty string instead of rejecting.
 */
const dataLink = (file: File): Promise<string> =>
  new Promise(resolve => {
    const reader = new FileReader()
    reader.onloadend = () => resolve(String(reader.result ?? ''))
    reader.readAsDataURL(file)
  })

function PublishedVacancy({ vacancy, onChange, onClose, onFault }: PublishedVacancyProps) {
  const { t } = useLanguage()
  const { id, external_url, jd_pdf_name } = vacancy
  // Starts from the stored link and then holds what is typed; nothing is written until the save
  // button is pressed.
  const [link, setLink] = useState(external_url ?? '')

  // Spaces around the link are dropped before the check. An emptied field skips the check and is
  // stored as null, which is how a link is removed; other text must pass isHttpsUrl or only the
  // fault is raised.
  function saveLink() {
    const url = link.trim()
    if (url && !isHttpsUrl(url)) onFault('vac_bad_url')
    else onChange({ external_url: url || null })
  }

  // Without a file, as when the picker was cancelled, nothing happens. The check looks at the data
  // that was read, because the accept attribute of the input is only a hint to the picker. Content
  // and name go in one patch, so the name shown always belongs to the stored file.
  async function attach(file: File | undefined) {
    if (!file) return
    const jd_pdf = await dataLink(file)
    if (isPdfDataUrl(jd_pdf)) await onChange({ jd_pdf, jd_pdf_name: file.name })
    else onFault('vac_bad_pdf')
  }

  return (
    <div className="flex flex-wrap items-center gap-2">
      <input
        data-testid={`hr-link-${id}`}
        dir="ltr"
        aria-label={t('ss_job_link')}
        placeholder="https://…"
        value={link}
        onChange={({ target }) => setLink(target.value)}
        className={fieldCls}
      />
      <button type="button" data-testid={`hr-link-save-${id}`} onClick={saveLink} className={buttonCls}>
        {t('save')}
      </button>
      <label className={`${buttonCls} has-focus-visible:outline-2`}>
        <FileUp aria-hidden className="size-3.5" />
        {t('vac_upload_pdf')}
        <input
          type="file"
          data-testid={`hr-pdf-${id}`}
          accept="application/pdf"
          onChange={({ target }) => {
            const [file] = target.files ?? []
            // Emptied so that choosing the same file again still fires a change event. The file
            // has to be taken out first, because clearing the value also clears the input's list
            // of files.
            target.value = ''
            attach(file)
          }}
          className="sr-only"
        />
      </label>
      {jd_pdf_name && (
        <span className="min-w-0 break-words text-emerald-800 text-xs">
          ✓ <bdi>{jd_pdf_name}</bdi>
        </span>
      )}
      <RowConfirmButton testId={`hr-close-${id}`} label={t('vac_close')} onConfirm={onClose} />
    </div>
  )
}
