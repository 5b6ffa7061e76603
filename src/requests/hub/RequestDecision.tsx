/*
 * Lets somebody approve or reject a request on the spot. It switches between two views: the first
 * offers both answers, the second asks for the reason and confirms the rejection. Both end in
 * `decide`, which sends the request with the words typed for that answer through
 * `useRequestDecisions`. While an answer is under way the buttons are disabled.
 */
import { Check } from 'lucide-react'
import { useState } from 'react'
import type { FollowedRequest } from '../../foundation/collaboration/jsonColumns'
import { CheckedForm } from '../../foundation/forms/CheckedForm'
import { RecordButton } from '../../foundation/forms/RecordButton'
import { StepButton } from '../../foundation/forms/StepButton'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { useRequestDecisions } from './useRequestDecisions'

interface RequestDecisionProps {
  request: FollowedRequest
  /** Begins the test ids, where the same request stands twice on a page. */
  place?: string
}

const buttonCls = `${secondaryBtnCls} ${compactBtnCls}`

/** Approves a request, or rejects it with a reason. A department can add a remark to its yes. */
export function RequestDecision({ request, place = '' }: RequestDecisionProps) {
  const { t } = useLanguage()
  const { approve, reject } = useRequestDecisions()
  // Pressing "reject" merely opens the second view; nothing is sent until it is confirmed.
  const [rejecting, setRejecting] = useState(false)
  // Why something was to be rejected is no remark to its approval.
  const [words, setWords] = useState({ approve: '', reject: '' })
  const [deciding, setDeciding] = useState(false)

  // Otherwise it is the department's turn. A final approval takes no remark, so no field is shown
  // for it.
  const isFinal = request.awaits === 'final'
  // With the place 'bell-' and a request whose id is 7, the department's approval is
  // 'bell-dept-approve-7'. Without a place the same button is 'dept-approve-7'.
  const id = (what: string) => `${place}${what}-${request.id}`
  const step = isFinal ? 'final' : 'dept'

  // Picks the text in `words` and is also the key of the input. The changed key makes React mount
  // a new input, without which `autoFocus` would do nothing when a remark field was already there.
  const answer = rejecting ? 'reject' : 'approve'

  // A refused or failed rejection leaves the reason and its field in place, so it can be sent
  // again without retyping. For an approval without a remark field the words are an empty string.
  async function decide() {
    setDeciding(true)
    const decided = await (rejecting ? reject : approve)(request, words[answer].trim())
    setDeciding(false)
    if (decided) setRejecting(false)
  }

  // Sending the form counts for a rejection alone; an approval has to come from its own button.
  // The remark field appears just where `place` is set and the department decides, which leaves it
  // out of the tracking card.
  return (
    <CheckedForm className="mt-2 grid gap-2" onSend={() => rejecting && decide()}>
      {(rejecting || (place && !isFinal)) && (
        <input
          key={answer}
          data-testid={id('reject-input')}
          // biome-ignore lint/a11y/noAutofocus: it answers the press of "reject"
          autoFocus={rejecting}
          required={rejecting}
          placeholder={t(rejecting ? 'hub_reject_reason' : 'remarks_ph')}
          aria-label={t(rejecting ? 'hub_reject_reason' : 'remarks_ph')}
          value={words[answer]}
          onChange={({ target }) => setWords({ ...words, [answer]: target.value })}
          // Enter sends the rejection alone, never an approval.
          onKeyDown={event => !rejecting && event.key === 'Enter' && event.preventDefault()}
          className={inputCls}
        />
      )}
      <div className="flex flex-wrap gap-2">
        {rejecting ? (
          <>
            <RecordButton
              type="submit"
              testId={id('reject-confirm')}
              disabled={deciding || !words.reject.trim()}
              look={`${buttonCls} text-rose-700!`}
            >
              {t('reject')}
            </RecordButton>
            <RecordButton disabled={deciding} onClick={() => setRejecting(false)} look={buttonCls}>
              {t('back')}
            </RecordButton>
          </>
        ) : (
          <>
            <StepButton
              testId={id(`${step}-approve`)}
              disabled={deciding}
              onStep={decide}
              look={`${buttonCls} text-emerald-800!`}
            >
              <Check aria-hidden className="size-3.5" />
              {t(isFinal ? 'final_approve' : 'dept_approve')}
            </StepButton>
            <RecordButton
              testId={id(`${step}-reject`)}
              disabled={deciding}
              onClick={() => setRejecting(true)}
              look={buttonCls}
            >
              {t('reject')}
            </RecordButton>
          </>
        )}
      </div>
    </CheckedForm>
  )
}
