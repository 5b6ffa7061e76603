/*
 * The card of open positions, with the dialogs that start from it. The list comes from useHubCards
 * and is narrowed to open vacancies as of today; rows report presses upwards, and the card keeps
 * which dialog is open and which vacancy it concerns. Writes go to the shared tables, and after a
 * vacancy is added or deleted renew is awaited so that the card shows it. What a user gets depends
 * on three tests: belonging to human resources, approving for some department, and holding the
 * right to manage jobs.
 */
import { Briefcase, Check, Copy, Eye, FileDown, Plus, Share2 } from 'lucide-react'
import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { canManageRecord } from '../../foundation/collaboration/canManageRecord'
import { HubArt, HubDataCard, HubEmptyState, ShowMoreList } from '../../foundation/collaboration/cards'
import { canSeeTargetSalary, openVacancies, vacancyShareText } from '../../foundation/collaboration/hubContent'
import { formatHubDate } from '../../foundation/collaboration/hubDates'
import { useSignedIn } from '../../foundation/collaboration/useSignedIn'
import { failureReason } from '../../foundation/forms/saveMessages'
import { Badge } from '../../foundation/kit/Badge'
import { showToast } from '../../foundation/kit/notices/toasts'
import { moduleScreen } from '../../foundation/kit/screens/moduleScreen'
import { compactBtnCls, iconBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useCopy } from '../../foundation/kit/useCopy'
import { whatsAppLink } from '../../foundation/reference/phoneNumbers'
import { downloadFile } from '../../foundation/sheets/download'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { ConfirmDeleteButton } from '../ConfirmDeleteButton'
import { type OpenVacancy, useHubCards } from '../useHubCards'

/**
 * The four dialogs come through dynamic imports, so a bundler can keep their code apart from the
 * card's. The string has to match the name the module exports.
 */
const HiringManagement = moduleScreen(() => import('./HiringManagement'), 'HiringManagement', null)
const JobApplicationForm = moduleScreen(() => import('./JobApplicationForm'), 'JobApplicationForm', null)
const VacancyDetails = moduleScreen(() => import('./VacancyDetails'), 'VacancyDetails', null)
const VacancyForm = moduleScreen(() => import('./VacancyForm'), 'VacancyForm', null)

/**
 * Taken from the table object directly, without a hook, because the card reads its rows from
 * useHubCards and needs this table only for writing.
 */
const { insertRow, deleteRow } = sharedTables.hiring_requests.actions
const buttonCls = `${secondaryBtnCls} ${compactBtnCls} shrink-0`

/** Files are read when somebody wants one: they are as large as a hundred lists. */
async function downloadDescription({ id, job_title, jd_pdf_name }: OpenVacancy) {
  // Fetches just the file column of one row. With single, a result that is not exactly one row
  // comes back as an error, so a vacancy removed meanwhile ends in the toast.
  const { data, error } = await supabase.from('hiring_requests').select('jd_pdf').eq('id', id).single()
  // The column holds a data URL, and the base64 part follows its comma:
  // "data:application/pdf;base64,JVBE" gives "JVBE". A null column or text without a comma gives
  // undefined, which the next line reports as an error of its own.
  const content = data?.jd_pdf?.split(',')[1]
  if (error || !content) return showToast(failureReason(error ?? new Error('empty')))
  // atob returns a string with one character per byte, so the character codes are the bytes:
  // "JVBE" becomes "%PD" and then 37, 80, 68. Passing the string on as text would encode codes
  // above 127 as two bytes and spoil the file.
  const bytes = Uint8Array.from(atob(content), letter => letter.charCodeAt(0))
  downloadFile(bytes, 'application/pdf', jd_pdf_name || `${job_title}.pdf`)
}

/** The positions that are open: everybody applies or recommends somebody. */
export function JobsCard() {
  const { t } = useLanguage()
  const me = useSignedIn()
  const { cards, state, renew } = useHubCards()
  // One value for three dialogs, so at most one of them is open. Publishing and requesting share
  // VacancyForm and differ in its publishes flag.
  const [dialog, setDialog] = useState<'publish' | 'request' | 'manage' | null>(null)
  const [viewed, setViewed] = useState<OpenVacancy | null>(null)
  // The vacancy being applied for; null keeps the application form closed, just as null in viewed
  // keeps the details closed.
  const [wanted, setWanted] = useState<OpenVacancy | null>(null)

  // Before the cards have arrived this is an empty list; todayISO supplies the day that
  // openVacancies compares with.
  const vacancies = openVacancies(cards?.vacancies ?? [], todayISO())
  const isHr = me.approvalDepts.includes('hr')
  // One department to approve for is enough, whichever it is; it allows requesting, not
  // publishing.
  const isApprover = me.approvalDepts.length > 0
  const mayPublish = isHr || me.grants.includes('shared_services.jobs.manage')
  // canSeeTargetSalary looks for the user under employeeId, while the signed-in user carries the
  // same value as id.
  const seesSalary = (vacancy: OpenVacancy) => canSeeTargetSalary(vacancy, { ...me, employeeId: me.id })

  // Kept in a variable because it has two places: the card's header when the user may not publish,
  // and the row below the header when he may. In the second case the header button already has the
  // plus sign, so it is left out here.
  const request = (
    <button type="button" data-testid="hire-new" onClick={() => setDialog('request')} className={buttonCls}>
      {!mayPublish && <Plus aria-hidden className="size-3.5" />}
      {t('vac_request')}
    </button>
  )
  return (
    <HubDataCard
      testId="card-vacancies"
      title={t('vac_board')}
      icon={Briefcase}
      about="people"
      state={state}
      action={
        mayPublish ? (
          <button type="button" data-testid="job-create" onClick={() => setDialog('publish')} className={buttonCls}>
            <Plus aria-hidden className="size-3.5" />
            {t('ss_job_create')}
          </button>
        ) : (
          isApprover && request
        )
      }
    >
      {mayPublish && isApprover && (
        <div className="flex flex-wrap gap-2 pb-1">
          {request}
          {isHr && (
            <button type="button" data-testid="hire-manage" onClick={() => setDialog('manage')} className={buttonCls}>
              {t('vac_manage')}
            </button>
          )}
        </div>
      )}
      {vacancies.length === 0 ? (
        <HubEmptyState text={t('vac_empty')} hint={t('ss_vac_hint')} art="jobs/jobs" />
      ) : (
        <ShowMoreList items={vacancies} limit={3} testId="vac-more">
          {vacancy => (
            <VacancyRow
              key={vacancy.id}
              vacancy={vacancy}
              seesSalary={seesSalary(vacancy)}
              onView={() => setViewed(vacancy)}
              onApply={() => setWanted(vacancy)}
              onDelete={
                canManageRecord(me, vacancy) ? async () => (await deleteRow(vacancy.id)) && (await renew()) : undefined
              }
            />
          )}
        </ShowMoreList>
      )}
      {(dialog === 'publish' || dialog === 'request') && (
        <VacancyForm
          publishes={dialog === 'publish'}
          by={me}
          departments={cards?.directory.departments ?? []}
          onSave={async row => {
            // insertRow gives null when nothing was saved. The list is renewed before the form
            // gets its answer, so the new vacancy is already loaded when the form hears of
            // success.
            const saved = await insertRow(row)
            if (saved) await renew()
            return saved !== null
          }}
          onClose={() => setDialog(null)}
        />
      )}
      {dialog === 'manage' && <HiringManagement onChanged={renew} onClose={() => setDialog(null)} />}
      {viewed && (
        <VacancyDetails
          vacancy={viewed}
          seesSalary={seesSalary(viewed)}
          onApply={() => {
            // The vacancy is passed from the details to the application form in one handler, so
            // one dialog replaces the other.
            setWanted(viewed)
            setViewed(null)
          }}
          onClose={() => setViewed(null)}
        />
      )}
      {wanted && (
        <JobApplicationForm
          jobTitle={wanted.job_title}
          onSave={async application => {
            const { actions } = sharedTables.job_applications
            // The vacancy's id and the sender's name are added here, after the spread, so they win
            // over fields of the same name. The card shows no applications, so nothing is renewed
            // afterwards.
            const sent = await actions.insertRow({ ...application, hiring_id: wanted.id, referred_by: me.name })
            return sent !== null
          }}
          onClose={() => setWanted(null)}
        />
      )}
    </HubDataCard>
  )
}

interface VacancyRowProps {
  vacancy: OpenVacancy
  seesSalary: boolean
  onView: () => void
  onApply: () => void
  /** Where the user may. */
  onDelete?: () => Promise<unknown>
}

/**
 * One vacancy as a row. Its tools appear only where they have something to work on: a stored PDF
 * name for the download, a link for copying, either of them for sharing, and onDelete for
 * deleting. The salary needs both permission and a value other than zero.
 */
function VacancyRow({ vacancy, seesSalary, onView, onApply, onDelete }: VacancyRowProps) {
  const { t, lang } = useLanguage()
  const { copied, copy } = useCopy()
  const { id, job_title, department, section, location, employment_type, vacancies_count, closing_date } = vacancy
  const { skills, description, target_salary, external_url, jd_pdf_name, source, requirements } = vacancy
  // Entries without a value stay falsy and are skipped when the badges are drawn. A missing count
  // is taken as 1, and 1 is not worth a badge: null and 1 give none, 3 gives one ending in ": 3".
  const pills = [
    location,
    employment_type && t(`ss_job_t_${employment_type}`),
    (vacancies_count ?? 1) > 1 && `${t('ss_job_count')}: ${vacancies_count}`,
    closing_date && `${t('ss_job_closing')}: ${formatHubDate(closing_date, lang)}`,
  ]

  async function share() {
    const text = vacancyShareText(vacancy, lang)
    // Browsers without a share sheet get a WhatsApp link carrying the same text, with an empty
    // number so that no recipient is fixed. Nothing is awaited before either path, because
    // browsers tie share sheets and new windows to the user's press.
    if (!navigator.share) {
      window.open(whatsAppLink('', text), '_blank', 'noopener')
      return
    }
    // Whoever thinks better of it needs no message.
    await navigator.share({ title: job_title, text, url: external_url ?? undefined }).catch(() => {})
  }

  // Builds one icon button. The text serves as tooltip, and together with the job title as the
  // accessible name, so that equal icons in different rows can be told apart by a screen reader.
  const tool = (key: string, text: string, Icon: typeof Eye, run: () => unknown) => (
    <button
      type="button"
      data-testid={`${key}-${id}`}
      title={text}
      aria-label={`${text}: ${job_title}`}
      onClick={run}
      className={iconBtnCls}
    >
      <Icon aria-hidden className="size-4" />
    </button>
  )
  return (
    <div data-testid={`vac-${id}`} className="flex items-start gap-3 py-3 text-sm">
      <HubArt name="jobs/jobs" className="size-9 shrink-0" />
      <div className="min-w-0 grow leading-6">
        <p className="break-words font-medium text-slate-900">
          <bdi>{job_title}</bdi> · <bdi>{department}</bdi>
          {section && (
            <>
              {' · '}
              <bdi>{section}</bdi>
            </>
          )}
        </p>
        <p className="flex flex-wrap gap-1.5">
          {pills.map(text => text && <Badge key={text} tone="none" text={text} />)}
        </p>
        {skills && (
          <p className="break-words text-slate-600">
            {t('vac_skills')}: <bdi>{skills}</bdi>
          </p>
        )}
        {description && (
          <p className="line-clamp-2 break-words text-slate-600">
            <bdi>{description}</bdi>
          </p>
        )}
        {seesSalary && !!target_salary && (
          <p data-testid={`vac-salary-${id}`} className="text-slate-600">
            {t('vac_salary')}: {SAR(target_salary)}
          </p>
        )}
        <div className="mt-1 flex flex-wrap items-center gap-0.5">
          <button type="button" data-testid={`apply-${id}`} onClick={onApply} className={`${buttonCls} me-1`}>
            {t('vac_apply')}
          </button>
          {(source === 'hr_direct' || requirements || location || description) &&
            tool('vac-open', t('ss_view'), Eye, onView)}
          {jd_pdf_name && tool('pdf', t('vac_pdf'), FileDown, () => downloadDescription(vacancy))}
          {external_url && tool('copy', t('vac_copy'), copied ? Check : Copy, () => copy(external_url))}
          {(external_url || jd_pdf_name) && tool('share', t('vac_share'), Share2, share)}
          {onDelete && <ConfirmDeleteButton id={`vac-${id}`} onDelete={onDelete} />}
        </div>
      </div>
    </div>
  )
}
