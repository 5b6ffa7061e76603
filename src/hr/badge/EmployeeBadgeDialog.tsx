import { Copy, Download, LoaderCircle, Printer } from 'lucide-react'
import { useEffect, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { untilMade } from '../../foundation/backend/lostAnswers'
import { usePortrait } from '../../foundation/backend/portraits'
import type { CompanySettings, Employee } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { StepButton } from '../../foundation/forms/StepButton'
import { addRefusals, failureReason } from '../../foundation/forms/saveMessages'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { dangerBtnCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { nextCode } from '../../foundation/reference/recordCodes'
import { downloadFile } from '../../foundation/sheets/download'
import { riyadhDate } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { hrText } from '../texts'
import { badgeQrValue, badgeState, newBadgeSecret } from './badgeSecret'
import { BADGE_PRINT_CSS, type BadgeInput, badgeSvgToPng, EmployeeBadge } from './employeeBadge'

interface EmployeeBadgeDialogProps {
  employee: Employee
  /** All of them: whoever has no code gets the next one. */
  employees: Employee[]
  settings: Partial<CompanySettings> | null
  onClose: () => void
  updateEmployee: (id: string, patch: Partial<Employee>) => Promise<boolean>
}

addRefusals(hrText, 'badge_no_employee')

const COPIED_MS = 2000

/** An employee's identity card, to be printed. Its secret is known here alone, and only until the dialog closes. */
export function EmployeeBadgeDialog({
  employee,
  employees,
  settings,
  onClose,
  updateEmployee,
}: EmployeeBadgeDialogProps) {
  const { t } = useLanguage()
  const badges = useOptionalTenantTable('employee_badges', { orderBy: 'issued_at' })
  const photo = usePortrait(employee)
  const [secret, setSecret] = useState<string | null>(null)
  const [copied, setCopied] = useState(false)
  const [downloading, setDownloading] = useState(false)

  const [code] = useState(
    () =>
      employee.employee_code?.trim() ||
      nextCode(
        'EMP',
        employees.map(({ employee_code }) => employee_code),
      ),
  )
  const lacksCode = !employee.employee_code?.trim()
  const { id } = employee
  useEffect(() => {
    if (lacksCode) updateEmployee(id, { employee_code: code })
  }, [lacksCode, id, code, updateEmployee])

  useEffect(() => {
    const style = document.createElement('style')
    style.dataset.badgePrint = '1'
    style.textContent = BADGE_PRINT_CSS
    document.head.append(style)
    return () => style.remove()
  }, [])

  const withSecrets = badges.exists === true
  const ready = badges.exists === false || secret !== null
  const card: BadgeInput = {
    company: settings?.company_name || t('badge_company_placeholder'),
    logo: settings?.logo,
    name: employee.name,
    title: employee.job_title || '-',
    code,
    photo,
    ...(withSecrets && { barcode: badgeQrValue(secret) }),
  }

  async function copy() {
    try {
      await navigator.clipboard.writeText((withSecrets ? badgeQrValue(secret) : code) ?? '')
      setCopied(true)
      setTimeout(() => setCopied(false), COPIED_MS)
    } catch {}
  }

  async function download() {
    setDownloading(true)
    try {
      const png = await badgeSvgToPng(EmployeeBadge({ ...card, fixedSize: true }))
      downloadFile(png, png.type, `${code}_${(employee.name || 'badge').replace(/[^\p{L}\p{N}_-]+/gu, '_')}.png`)
    } catch {
    } finally {
      setDownloading(false)
    }
  }

  return (
    <Modal open wide title={t('id_badge_title')} onClose={onClose}>
      <div className="grid items-start justify-items-center gap-6 md:grid-cols-[auto_1fr]">
        <div
          data-testid="badge-card"
          className="id-badge-print h-107 w-67.5 rounded-2xl shadow-lg"
          // biome-ignore lint/security/noDangerouslySetInnerHtml: drawn here, with every text escaped
          dangerouslySetInnerHTML={{ __html: EmployeeBadge(card) }}
        />
        <div className="grid w-full grid-cols-1 gap-3">
          {withSecrets && (
            <SecretPanel
              key={employee.id}
              employeeId={employee.id}
              issued={secret !== null}
              active={badgeState(badges.rows, employee.id).active}
              onIssued={issued => {
                setSecret(issued)
                badges.refresh()
              }}
            />
          )}
          <div className="flex flex-wrap gap-2">
            <button
              type="button"
              data-testid="badge-print"
              disabled={!ready}
              onClick={() => window.print()}
              className={ready ? primaryBtnCls : secondaryBtnCls}
            >
              <Printer aria-hidden className="size-4" />
              {t('badge_print')}
            </button>
            <button
              type="button"
              data-testid="badge-download"
              disabled={!ready || downloading}
              onClick={download}
              className={secondaryBtnCls}
            >
              {downloading ? (
                <LoaderCircle aria-hidden className="size-4 animate-spin" />
              ) : (
                <Download aria-hidden className="size-4" />
              )}
              {t('badge_download')}
            </button>
            <button
              type="button"
              data-testid="badge-copy"
              disabled={!ready}
              onClick={copy}
              className={`${secondaryBtnCls} ${copied ? 'border-emerald-700! bg-emerald-50! text-emerald-800!' : ''}`}
            >
              <Copy aria-hidden className="size-4" />
              {t(copied ? 'copied_done' : 'copy_barcode_data')}
            </button>
          </div>
          {settings && !(settings.company_name && settings.logo) && (
            <Notice tone="info" testId="badge-setup-note">
              {t('badge_setup_note')}
            </Notice>
          )}
          <p className="text-xs leading-5 text-slate-500">{t('badge_size_note')}</p>
        </div>
      </div>
    </Modal>
  )
}

interface SecretPanelProps {
  employeeId: string
  /** A secret was issued here, and the card can be printed. */
  issued: boolean
  active: ReturnType<typeof badgeState>['active']
  onIssued: (secret: string) => void
}

/** Issues the secret of a card. The next one ends the former card, which is asked about first. */
function SecretPanel({ employeeId, issued, active, onIssued }: SecretPanelProps) {
  const { t } = useLanguage()
  const [busy, setBusy] = useState(false)
  const [confirming, setConfirming] = useState(false)
  const [fault, setFault] = useState('')

  async function issue() {
    setBusy(true)
    setFault('')
    let secret = ''
    const send = (p_secret: string) => {
      secret = p_secret
      return supabase.rpc('issue_employee_badge', { p_employee_id: employeeId, p_secret })
    }
    const { error } = await untilMade(employeeId, send, newBadgeSecret)
    setBusy(false)
    if (error) return setFault(failureReason(error))
    setConfirming(false)
    onIssued(secret)
  }

  const status = issued
    ? t('badge_secret_ready')
    : active
      ? fillTemplate(t('badge_secret_active'), { v: active.version, d: ltr(riyadhDate(active.issuedAt)) })
      : t('badge_secret_none')
  return (
    <section
      data-testid="badge-secret-panel"
      className="grid justify-items-start gap-3 rounded-xl border border-slate-200 bg-slate-50 p-4"
    >
      <p data-testid="badge-secret-status" role="status" className="text-sm leading-6 text-slate-700">
        {status}
      </p>
      {!issued && !confirming && (
        <StepButton
          testId="badge-issue"
          disabled={busy}
          onStep={() => (active ? setConfirming(true) : issue())}
          look={active ? secondaryBtnCls : primaryBtnCls}
        >
          {busy && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
          {t(active ? 'badge_reissue' : 'badge_issue')}
        </StepButton>
      )}
      {!issued && confirming && (
        <>
          <Notice tone="warn" role="alert">
            {t('badge_reissue_warn')}
          </Notice>
          <div className="flex flex-wrap gap-2">
            <StepButton testId="badge-reissue-confirm" disabled={busy} onStep={issue} look={dangerBtnCls}>
              {busy && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
              {t('badge_reissue_confirm')}
            </StepButton>
            <button type="button" disabled={busy} onClick={() => setConfirming(false)} className={secondaryBtnCls}>
              {t('cancel')}
            </button>
          </div>
        </>
      )}
      {fault && (
        <Notice tone="risk" role="alert" testId="badge-secret-error">
          {fault}
        </Notice>
      )}
    </section>
  )
}
