/*
 * Lets the operator set a request's status and write two notes, and stores them only if the row is
 * still the one he has seen. `seen` holds that version, `draft` what he has entered, and the
 * `request` prop brings whatever the list read last. A prop newer than `seen` raises a notice with
 * the other answer; going on moves `seen` forward and leaves the draft alone. Saving is therefore
 * guarded twice: in the form by `overtaken`, and in the database by the condition on `updated_at`.
 */
import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { ServiceRequest } from '../../foundation/backend/schema'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { isOutage, tellFailure } from '../../foundation/forms/saveMessages'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast } from '../../foundation/kit/notices/toasts'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { consoleText } from '../texts'
import { queueText, REQUEST_STATUSES } from './texts'

interface ServiceRequestAnswerProps {
  request: ServiceRequest
  onAnswered: () => Promise<void>
}

/** The operator's answer. It counts for the request as he saw it, so that no colleague's answer gets lost under it. */
export function ServiceRequestAnswer({ request, onAnswered }: ServiceRequestAnswerProps) {
  const { lang } = useLanguage()
  // Doesn't follow the prop by itself: it moves only after a save of his own or when he chooses to
  // go on.
  const [seen, setSeen] = useState(request)
  const [draft, setDraft] = useState({
    status: request.status,
    owner_note: request.owner_note ?? '',
    customer_note: request.customer_note ?? '',
  })
  // Null counts as '', older than any timestamp. The test is "greater", not "different": right
  // after a save `seen` is newer than the prop, and that must not raise the notice.
  const overtaken = (request.updated_at ?? '') > (seen.updated_at ?? '')

  async function save() {
    const answer = {
      status: draft.status,
      owner_note: draft.owner_note.trim() || null,
      customer_note: draft.customer_note.trim() || null,
    }
    const update = supabase.from('service_requests').update(answer).eq('id', seen.id)
    // SQL's equality with null matches no row, so a request without a timestamp needs `is`.
    const asSeen = seen.updated_at ? update.eq('updated_at', seen.updated_at) : update.is('updated_at', null)
    // `select` returns the changed rows. An empty list without an error means that the condition
    // matched nothing, so nothing was written.
    const { data, error } = await asSeen.select()
    if (error) tellFailure(error)
    else if (data.length === 0) showToast(queueText(lang, 'request_changed'))
    else {
      setSeen(data[0])
      showToast(queueText(lang, 'saved'), 'success')
    }
    // Runs after a refusal or a missed update too: the reload brings the newer request as a prop,
    // which then turns `overtaken` on.
    if (!isOutage(error)) await onAnswered()
    return !error && data.length > 0
  }

  // A plain function, not a component: a component defined in here would be a new type on each
  // render, and the textarea would lose focus at every key.
  const note = (name: 'owner_note' | 'customer_note', testId: string) => (
    <FieldLabel label={queueText(lang, name)}>
      <textarea
        rows={2}
        dir="auto"
        data-testid={testId}
        value={draft[name]}
        onChange={({ target }) => setDraft({ ...draft, [name]: target.value })}
        className={inputCls}
      />
    </FieldLabel>
  )
  return (
    <Form
      id="rq"
      recordName={null}
      onSave={save}
      saveLabel={queueText(lang, 'save')}
      incomplete={overtaken}
      className="min-w-0"
    >
      {overtaken && (
        <Notice
          tone="warn"
          testId="rq-overtaken"
          className="mb-4"
          title={queueText(lang, 'overtaken')}
          action={
            <button
              type="button"
              data-testid="rq-go-on"
              onClick={() => setSeen(request)}
              className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
            >
              {queueText(lang, 'go_on')}
            </button>
          }
        >
          {[REQUEST_STATUSES[request.status][lang], request.customer_note, request.owner_note]
            .filter(Boolean)
            .join(' · ')}
        </Notice>
      )}
      <FieldLabel label={consoleText(lang, 'status')}>
        <ChoiceSelect
          data-testid="rq-status"
          choices={REQUEST_STATUSES}
          value={draft.status}
          onChoose={status => setDraft({ ...draft, status })}
        />
      </FieldLabel>
      {note('owner_note', 'rq-owner-note')}
      {note('customer_note', 'rq-customer-note')}
    </Form>
  )
}
