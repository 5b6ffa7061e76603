/*
 * Lists departmental requests and shows for each how far it has come, what happens next and what
 * can be done about it. `hrRequestStage` reduces the stored status to a stage, and that stage
 * decides the colour, the next step and the actions, while `hrRequestSteps` supplies the trail.
 * Sending a draft, deleting and deciding are handed to other modules; nothing here keeps a copy of
 * the requests.
 */
import { Clock, FileStack } from 'lucide-react'
import { type ArtKey, hubArt } from '../../foundation/collaboration/art'
import { HubArt, HubDataCard, HubEmptyState, ShowMoreList } from '../../foundation/collaboration/cards'
import { hrRequestStage, hrRequestSteps } from '../../foundation/collaboration/hrRequests'
import { formatHubDate } from '../../foundation/collaboration/hubDates'
import type { FollowedRequest } from '../../foundation/collaboration/jsonColumns'
import { StepButton } from '../../foundation/forms/StepButton'
import { Badge, type BadgeTone } from '../../foundation/kit/Badge'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { StepTrail } from '../../foundation/records/StepTrail'
import { typeLabel } from '../../foundation/reference/requestTypes'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Translate, useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { useWorkspace } from '../../foundation/workspace'
import { ConfirmDeleteButton } from '../ConfirmDeleteButton'
import { deleteRequest, submitRequestDraft } from '../internalRequests'
import { TakeBackButton } from '../TakeBackButton'
import { requestsText } from '../texts'
import { RequestAbout } from './RequestAbout'
import { RequestDecision } from './RequestDecision'

/**
 * The list is shown in the order it arrives, two at first, so the caller has to sort it.
 */
interface RequestTrackingCardProps {
  /** The newest first. */
  requests: FollowedRequest[]
  /**
   * Shown by the card together with `onRetry`. Loading is fixed to false, so waiting for the first
   * answer is the caller's affair.
   */
  failed: boolean
  onRetry: () => void
  /** The requests of the workflow have a card of their own. */
  isSecond: boolean
}

/** The departmental requests that somebody filed or decides on, each with its way. */
export function RequestTrackingCard({ requests, failed, onRetry, isSecond }: RequestTrackingCardProps) {
  // `isSecond` changes the test id and the title alone; the list and its empty state are the same
  // either way.
  const { t, lang } = useLanguage()
  return (
    <HubDataCard
      testId={isSecond ? 'card-department-requests' : 'card-tracking'}
      title={isSecond ? requestsText(lang, 'of_departments') : t('hub_tracking')}
      icon={FileStack}
      about="requests"
      state={{ loading: false, failed, retry: onRetry }}
    >
      {requests.length === 0 ? (
        <HubEmptyState text={t('hub_no_requests')} hint={t('ss_tracking_hint')} art="tracking/request-tracking" />
      ) : (
        <ShowMoreList items={requests} limit={2} testId="req-more">
          {request => <TrackedRequest key={request.id} request={request} />}
        </ShowMoreList>
      )}
    </HubDataCard>
  )
}

/**
 * Typed by the stages themselves, so a new stage doesn't compile until it has a tone here.
 */
const TONES: Record<ReturnType<typeof hrRequestStage>, BadgeTone> = {
  draft: 'none',
  pending_dept_head: 'info',
  pending_finance_clearance: 'info',
  approved_and_active: 'good',
  rejected_with_reason: 'risk',
}

/** What has to happen next; nothing after a rejection. */
function nextActionText({ status, department }: FollowedRequest, t: Translate): string {
  // There is no default on purpose of the types: each stage needs its own answer. The empty string
  // for a rejection makes the whole "next" line disappear.
  switch (hrRequestStage(status)) {
    case 'draft':
      return t('ss_next_submit')
    case 'pending_dept_head':
      // The department's name is put in place of `d`. Without a department nothing is translated,
      // since there would be no key for it.
      return fillTemplate(t('ss_next_dept'), { d: department && t(`ss_dept_${department}`) })
    case 'pending_finance_clearance':
      return t('ss_next_final')
    case 'approved_and_active':
      return t('ss_next_done')
    case 'rejected_with_reason':
      return ''
  }
}

export function TrackedRequest({ request }: { request: FollowedRequest }) {
  const { t, lang } = useLanguage()
  // Matters here just for deleting: an administrator may delete what others filed, though not what
  // is already approved.
  const { isAdmin } = useWorkspace()
  const { id, type, status, awaits, is_mine } = request

  // Compare this and not the raw `status`: the tone, the right to delete, the reason for a
  // rejection and the button that sends a draft all hang on it.
  const stage = hrRequestStage(status)
  const steps = hrRequestSteps(request)
  // The step the request stands at, or the one where it was rejected. With neither in the trail
  // the badge is left out. The badge takes its words from this step but its colour from the stage.
  const now = steps.find(({ state }) => state === 'current' || state === 'rejected')
  const next = nextActionText(request, t)
  // A type without a picture of its own falls back to the general one. The cast is needed because
  // a name put together from a type isn't known to be an `ArtKey`; `hubArt` has looked it up
  // before it is used.
  const picture = `requests/${type}`
  // The server refuses it too.
  const mayDelete = (is_mine || isAdmin) && stage !== 'approved_and_active'

  // The short number is the end of the id in capitals: an id ending in "9f3a1c" is shown as
  // #9F3A1C. A rejection shows its reason, else the department's remark, else a dash. Decisions
  // are offered where `awaits` is filled, without a `place`, so their test ids differ from those
  // in the bell when the same request stands in both.
  return (
    <AboutRecord>
      <article data-testid={`req-${id}`} className="py-3 text-sm leading-6">
        <div className="flex items-start gap-3">
          <HubArt name={(hubArt(picture) ? picture : 'tracking/request-tracking') as ArtKey} className="size-11" />
          <div className="min-w-0 grow">
            <h3 className="break-words font-medium text-slate-900">
              <RecordName>
                {typeLabel(t, type)} · <bdi>{shownPerson(request.requested_by_name, lang)}</bdi>
              </RecordName>
            </h3>
            <p className="text-slate-600 text-xs">
              <bdi dir="ltr">#{id.slice(-6).toUpperCase()}</bdi> · <bdi>{formatHubDate(request.created_at, lang)}</bdi>
            </p>
          </div>
          <TakeBackButton request={request} />
          {mayDelete && <ConfirmDeleteButton id={`req-${id}`} onDelete={() => deleteRequest(id)} />}
        </div>
        <RequestAbout request={request} />
        <div className="my-2 flex flex-wrap items-center gap-x-3 gap-y-1 text-slate-600 text-xs">
          {now && (
            <span data-testid={`stage-${id}`}>
              <Badge tone={TONES[stage]} text={`${t('ss_stage')}: ${t(`st_${now.key}`)}`} />
            </span>
          )}
          {next && (
            <span data-testid={`next-${id}`} className="inline-flex items-center gap-1">
              <Clock aria-hidden className="size-3.5 shrink-0" />
              {t('ss_next')}: {next}
            </span>
          )}
        </div>
        <StepTrail testId={`stepper-${id}`} steps={steps.map(step => ({ ...step, name: t(`st_${step.key}`) }))} />
        {stage === 'rejected_with_reason' && (
          <p data-testid={`reject-reason-${id}`} className="text-rose-800">
            {t('st_rejected_with_reason')}: {request.rejection_reason || request.dept_remarks || '—'}
          </p>
        )}
        {stage === 'draft' && (
          <StepButton
            testId={`submit-draft-${id}`}
            onStep={() => submitRequestDraft(request)}
            look={`${secondaryBtnCls} ${compactBtnCls} mt-2`}
          >
            {t('hub_submit_draft')}
          </StepButton>
        )}
        {awaits && <RequestDecision request={request} />}
      </article>
    </AboutRecord>
  )
}
