/*
 * The recruitment page: vacancies in three groups by status, each on a card with its applications
 * and the steps open to the user. Rows come from the shared tables, applications are joined to
 * them by hiring_id, and departments for the form are collected from the employees. Whether the
 * user may decide is worked out once; cards receive onDecide only then, and its absence hides
 * their buttons. A decision travels from the card to decide, which updates the row and then has
 * the number of waiting requests counted again.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { JobApplication, Vacancy } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { listState } from '../../foundation/backend/useTenantTable'
import { useSignedIn } from '../../foundation/collaboration/useSignedIn'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { EmptyCard } from '../../foundation/kit/notices/EmptyState'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { cardCls, primaryBtnCls } from '../../foundation/kit/theme'
import { ListPage } from '../../foundation/lists/ListPage'
import { groupBy } from '../../foundation/perList'
import { StatusBadge } from '../../foundation/records/statuses'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { shownPerson } from '../../foundation/text/names'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { Applications } from './Applications'
import { PendingRequest } from './PendingRequest'
import { hiringText } from './texts'
import { useExtendedVacancies } from './useExtendedVacancies'
import { VacancyForm } from './VacancyForm'
import { VACANCY_STATUSES, vacancyDecision } from './vacancy'

/**
 * The order here is the order on the page, and the first word of each pair is also the text key of
 * its heading. The type check refuses unknown statuses but does not notice a missing one: a new
 * status left out here would make its vacancies disappear from the page.
 */
const GROUPS = [
  ['pending', ['pending_hr']],
  ['open', ['approved']],
  ['closed', ['rejected', 'closed']],
] as const satisfies [string, Vacancy['status'][]][]

/** Whom the company looks for: what departments ask for, what is published, and who applied. */
export function RecruitmentTab() {
  const { lang } = useLanguage()
  const me = useSignedIn()
  const extended = useExtendedVacancies()
  const vacancies = useSharedTable('hiring_requests')
  const employees = useSharedTable('employees')
  const { rows: applications } = useSharedTable('job_applications')
  const [publishing, setPublishing] = useState(false)
  // Lets each card find its applications by vacancy id without a search. Ids nobody applied to are
  // absent, which is why an empty list is put in their place below.
  const received = useMemo(() => groupBy(applications, ({ hiring_id }) => hiring_id), [applications])
  // Distinct department names as the employees' records have them. Blank and missing ones turn
  // into an empty array, which flatMap drops: " Sales", "Sales", "" and null give just "Sales".
  const departments = useMemo(
    () => [...new Set(employees.rows.flatMap(({ department }) => department?.trim() || []))],
    [employees.rows],
  )
  // The state of the vacancies alone; employees and applications may still be loading while the
  // page is shown. The retry is offered only when there are no rows to show.
  const { loading, onRetry } = listState(vacancies)
  const { rows } = vacancies
  // Fixes the language, and its key type lets only keys that hiringText knows through.
  const text = (key: Parameters<typeof hiringText>[1]) => hiringText(lang, key)
  // Controls publishing, deciding and closing on this page, as well as the count of waiting
  // requests.
  const decides = me.isAdmin || me.approvalDepts.includes('hr')
  // The tab's own name tells how many wait.
  const { retry: countAgain } = useFigures('hr_waiting', decides ? {} : null)

  const decide = async ({ id, job_title }: Vacancy, status: Vacancy['status'], reason?: string) => {
    // The toast depends on a successful update, while the recount below runs in both cases.
    if (await vacancies.updateRow(id, vacancyDecision(status, me.name, { reason, extended }))) tellSaved(job_title)
    // Also where somebody else was first.
    await countAgain()
  }

  // Only a first load without rows gets the loading screen; a later reload leaves the list in
  // place, with whatever is being typed into its cards.
  if (loading && rows.length === 0) return <ScreenLoading />
  return (
    <div data-testid="recruitment-tab">
      <ListPage
        id="recruitment"
        title={text('tab')}
        onRetry={rows.length === 0 ? onRetry : undefined}
        actions={
          decides && (
            <button type="button" data-testid="rec-new" onClick={() => setPublishing(true)} className={primaryBtnCls}>
              <Plus aria-hidden className="size-4" />
              {text('new_vac')}
            </button>
          )
        }
      >
        {rows.length === 0 && <EmptyCard text={text('none')} />}
        {GROUPS.map(([group, statuses]) => {
          // Compared with some because the tuples have literal types, and their includes would not
          // accept a status of the wider type. Rows keep their order within a group, and a group
          // without rows gets no heading.
          const listed = rows.filter(({ status }) => statuses.some(one => one === status))
          return (
            listed.length > 0 && (
              <section key={group} className="grid grid-cols-1 gap-2 py-2">
                <h2 className="font-semibold text-slate-900">
                  {text(group)} ({formatInt(listed.length)})
                </h2>
                {listed.map(vacancy => (
                  <VacancyCard
                    key={vacancy.id}
                    vacancy={vacancy}
                    received={received.get(vacancy.id) ?? []}
                    onDecide={decides ? (status, reason) => decide(vacancy, status, reason) : undefined}
                  />
                ))}
              </section>
            )
          )
        })}
      </ListPage>
      {publishing && (
        <VacancyForm
          publishes
          by={me}
          departments={departments}
          onSave={async row => (await vacancies.insertRow(row)) !== null}
          onClose={() => setPublishing(false)}
        />
      )}
    </div>
  )
}

interface VacancyCardProps {
  vacancy: Vacancy
  /**
   * Shown only while the vacancy is approved, where an empty list still shows a count of zero.
   */
  received: JobApplication[]
  /** Given to whoever may decide. */
  onDecide?: (status: Vacancy['status'], reason?: string) => Promise<unknown>
}

/**
 * A vacancy's card, whose content follows its status. Without onDecide it is read-only: a pending
 * request then shows its description in short, and an approved vacancy shows its applications
 * without the button to close it.
 */
function VacancyCard({ vacancy, received, onDecide }: VacancyCardProps) {
  const { lang } = useLanguage()
  const { id, job_title, department, status, source, requested_by_name, description, rejection_reason } = vacancy
  const { target_salary, vacancies_count, closing_date } = vacancy
  const text = (key: Parameters<typeof hiringText>[1]) => hiringText(lang, key)
  // True for a pending request in front of somebody who may decide. It brings in PendingRequest
  // and at the same time hides the short description, since PendingRequest prints the full one.
  const waits = status === 'pending_hr' && onDecide
  // Parts without a value become empty strings and are filtered out, so the separators come out
  // right. With no salary, a count of 3 and a closing date, two parts remain with one dot between
  // them; with none, the paragraph is left out. A missing count is taken as 1 and not mentioned.
  const details = [
    target_salary ? `${text('salary')}: ${SAR(target_salary)}` : '',
    (vacancies_count ?? 1) > 1 ? `${text('count')}: ${formatInt(vacancies_count)}` : '',
    closing_date ? `${text('closing')}: ${ltr(closing_date)}` : '',
  ].filter(Boolean)
  return (
    <AboutRecord>
      <article data-testid="rec-card" data-status={status} className={`${cardCls} grid gap-2 p-4 text-sm`}>
        <header className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <h3 className="min-w-0 break-words font-medium text-slate-900">
            <RecordName>
              <bdi>{job_title}</bdi> · <bdi>{department}</bdi>
            </RecordName>
          </h3>
          <StatusBadge of={VACANCY_STATUSES} status={status} />
          <span className="ms-auto text-slate-600 text-xs">
            {source === 'hr_direct' ? text('direct') : `${text('by')}: `}
            {source !== 'hr_direct' && <bdi>{shownPerson(requested_by_name, lang) || '-'}</bdi>}
          </span>
        </header>
        {details.length > 0 && <p className="text-slate-600">{details.join(' · ')}</p>}
        {description && !waits && (
          <p className="line-clamp-2 break-words text-slate-700">
            <bdi>{description}</bdi>
          </p>
        )}
        {status === 'rejected' && rejection_reason && (
          <p className="break-words text-rose-800">
            <bdi>{rejection_reason}</bdi>
          </p>
        )}
        {waits && (
          <PendingRequest
            vacancy={vacancy}
            approveLabel={text('approve')}
            onApprove={() => onDecide('approved')}
            onReject={reason => onDecide('rejected', reason)}
          />
        )}
        {status === 'approved' && (
          <div className="flex flex-wrap items-start justify-between gap-2">
            <Applications id={id} received={received} />
            {onDecide && (
              <RowConfirmButton testId="rec-close" label={text('close')} onConfirm={() => onDecide('closed')} />
            )}
          </div>
        )}
      </article>
    </AboutRecord>
  )
}
