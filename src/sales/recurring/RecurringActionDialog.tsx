/*
 * Collects what one chosen action on a recurring template needs before it is carried out. A
 * request from the parent opens the modal and mounts a form that holds the answers in its own
 * state. On the decision, the form merges those answers with the request into one TemplateAction
 * and hands it to onConfirm. The kind of action settles which inputs appear, whether a reason is
 * needed and when the form counts as incomplete.
 */
import { useState } from 'react'
import { CheckField } from '../../foundation/forms/CheckField'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { DateInput } from '../../foundation/forms/fields'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { DecisionForm } from '../../foundation/records/DecisionForm'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { catchUpQuestion } from './catchUpQuestion'
import type { TemplateAction } from './recurringSteps'
import { isOpenEnded } from './templateChecks'
import { actionText } from './texts'

type ActionRequest = Pick<TemplateAction, 'kind' | 'row'>

interface RecurringActionDialogProps {
  /**
   * Null keeps the modal closed and the form unmounted.
   */
  request: ActionRequest | null
  today: string
  onClose: () => void
  /** False when nothing changed. */
  onConfirm: (action: TemplateAction) => Promise<boolean>
}

/** Gathers what a change of a template needs, and what the user must know of it. */
export function RecurringActionDialog({ request, onClose, ...form }: RecurringActionDialogProps) {
  const { lang } = useLanguage()
  return (
    <Modal open={request !== null} onClose={onClose} title={request && actionText(lang, request.kind)}>
      {request && <ActionForm key={`${request.kind} ${request.row.id}`} request={request} {...form} />}
    </Modal>
  )
}

const SHORTEST_REASON = 2

/**
 * The form is keyed by action and row id, so asking for another action or template starts with
 * fresh answers. Without the key, a tick given for one template could carry over to the next.
 */
function ActionForm({
  request,
  today,
  onConfirm,
}: Omit<RecurringActionDialogProps, 'onClose'> & { request: ActionRequest }) {
  const { lang } = useLanguage()
  // Only a pause shows this field. Left empty, it means a pause without a set end, which is
  // allowed.
  const [until, setUntil] = useState('')
  const { kind, row } = request
  // Nobody chose to leave out what a failure held up.
  const [policy, setPolicy] = useState<TemplateAction['policy']>(row.failed_cycle ? 'catch' : 'skip')
  const [acknowledged, setAcknowledged] = useState(false)
  // The other kinds, resume, auto and remind, are decided without a reason.
  const asksReason = kind === 'pause' || kind === 'stop'
  // ISO dates compare correctly as text. Today itself counts as passed: on 2026-03-10 that day is
  // refused and 2026-03-11 is accepted.
  const hasPassed = until !== '' && until <= today
  // Turning on automatic issuing is the one case that warns here of invoices to catch up. Resuming
  // offers a choice between skipping and catching up instead.
  const catchingUp = kind === 'auto' && catchUpQuestion([row], today, lang)
  // Stopping and turning on auto wait for the tick, and a pause waits for a later date. Resume and
  // remind are not held back here.
  const isIncomplete = ((kind === 'stop' || kind === 'auto') && !acknowledged) || hasPassed

  return (
    <div data-testid={`rec-dialog-${kind}`}>
      <p className="mb-2 font-medium text-slate-900">
        {apart(row.title)} · {apart(row.customer_name)}
      </p>
      <p className="mb-4 text-slate-700 text-sm leading-6">
        {fillTemplate(actionText(lang, `${kind}_text`), { title: apart(row.title) })}
        {kind === 'auto' && isOpenEnded(row) && actionText(lang, 'no_end')}
      </p>
      {catchingUp && (
        <Notice tone="warn" testId="rec-catch-up" className="mb-4">
          {catchingUp}
        </Notice>
      )}
      <DecisionForm
        id="rec"
        decisions={[
          {
            key: 'confirm',
            label: actionText(lang, 'confirm'),
            danger: kind === 'stop',
            reason: asksReason ? 'needed' : 'none',
          },
        ]}
        reasonLabel={actionText(lang, 'reason')}
        shortest={SHORTEST_REASON}
        incomplete={isIncomplete}
        onDecide={reason => onConfirm({ ...request, reason, until, policy })}
      >
        {kind === 'pause' && (
          <FieldLabel label={actionText(lang, 'until')} error={hasPassed && actionText(lang, 'until_passed')}>
            <DateInput data-testid="rec-until" value={until} onChange={({ target }) => setUntil(target.value)} />
          </FieldLabel>
        )}
        {kind === 'resume' && (
          <fieldset className="mb-4 grid gap-1">
            {(['skip', 'catch'] as const).map(choice => (
              <label key={choice} className="flex cursor-pointer items-center gap-2.5 py-2 text-slate-700 text-sm">
                <input
                  type="radio"
                  name="rec-policy"
                  data-testid={`rec-policy-${choice}`}
                  checked={policy === choice}
                  onChange={() => setPolicy(choice)}
                  className="size-4 shrink-0 cursor-pointer accent-brand"
                />
                {actionText(lang, choice)}
              </label>
            ))}
          </fieldset>
        )}
        {(kind === 'stop' || kind === 'auto') && (
          <CheckField
            testId="rec-ack"
            label={actionText(lang, `${kind}_ack`)}
            checked={acknowledged}
            onChange={setAcknowledged}
            className="mb-4"
          />
        )}
      </DecisionForm>
    </div>
  )
}
