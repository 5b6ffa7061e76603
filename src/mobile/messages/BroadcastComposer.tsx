/*
 * Lets somebody write a circular and send it to the own department, another one or the whole
 * company. Target, text and id live together in one stored draft, which each change rewrites under
 * a new id. Sending hands that id to callOnce; the draft is cleared once somebody was reached or
 * will find the circular later, and is kept otherwise.
 */
import { type FormEvent, useState } from 'react'
import { fillCounts } from '../../foundation/text/fillCounts'
import { uid } from '../../foundation/text/uid'
import { callOnce } from '../callOnce'
import { mobileErrorText } from '../errorTexts'
import { CARD, FIELD, PRIMARY, ServiceHeader } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'
import { useDraft } from '../useDraft'

/** To whom somebody may send circulars. */
export interface BroadcastScope {
  scope: 'dept' | 'all' | null
  department: string | null
  departments: string[]
}

/** Whom a circular has reached, and who finds it only once he has the app. */
function reachText({ recipients, no_phone = 0 }: { recipients: number; no_phone?: number }): string {
  // The forms between the bars are for one, two, few, many and other, with # for the number: 3
  // gives '3 موظفين', while 1 and 2 are said in words.
  const reached = 'أُرسل التعميم إلى {n:موظف واحد|موظفين اثنين|# موظفين|# موظفًا|# موظف}.'
  const waiting = 'لم يفعّل التطبيق بعد {n:موظف واحد|موظفان اثنان|# موظفين|# موظفًا|# موظف}، ويظهر التعميم عند التفعيل.'
  // Up to two sentences: 0 reached and 2 waiting says that nobody was reached yet, then that two
  // haven't activated the app. With nobody waiting, the second is false and filtered out.
  return [
    recipients > 0 ? fillCounts(reached, { n: recipients }) : 'لم يصل التعميم إلى أحد بعد.',
    no_phone > 0 && fillCounts(waiting, { n: no_phone }),
  ]
    .filter(Boolean)
    .join(' ')
}

interface BroadcastComposerProps {
  scope: BroadcastScope
  onBack: () => void
  onAuthFail: () => void
}

export function BroadcastComposer({ scope, onBack, onAuthFail }: BroadcastComposerProps) {
  // A new draft starts at the own department, so the wider audience takes a choice.
  const { draft, write, clear } = useDraft('circular', () => ({ id: uid(), target: 'dept', body: '' }))
  const { id, body } = draft
  // What was changed is another circular. The same one, sent again after a lost answer, reaches nobody twice.
  const change = (values: { target: string } | { body: string }) => write({ ...draft, ...values, id: uid() })
  // A draft can be older than what its sender may do.
  const isOffered = scope.scope === 'all' && ['all', ...scope.departments].includes(draft.target)
  // A draft for 'Stores' falls back to 'dept' when the scope is 'dept', or when that department is
  // no longer in the list. Both the select and the call use this value, so what is shown is what
  // is sent.
  const target = isOffered ? draft.target : 'dept'
  const [sending, setSending] = useState(false)
  const [message, setMessage] = useState<Status | null>(null)

  async function send(event: FormEvent) {
    event.preventDefault()
    setSending(true)
    setMessage(null)
    // The body goes out trimmed, while the draft keeps what was typed.
    const reply = await callOnce<{ recipients: number; no_phone?: number }>('cast', { target, body: body.trim() }, id)
    setSending(false)
    // Nobody reached and nobody waiting: the draft stays, to be sent again or changed.
    if (reply.ok && reply.recipients === 0 && !reply.no_phone) {
      setMessage({ ok: false, text: 'لم يُرسل التعميم: لا يوجد موظف غيرك هنا.' })
    } else if (reply.ok) {
      // The next one goes to the whole company only if somebody says so again.
      clear()
      // With 0 reached but some waiting, the circular was taken and the draft is gone, yet the
      // message isn't shown as a success.
      setMessage({ ok: reply.recipients > 0, text: reachText(reply) })
    } else if (reply.error === 'unauthorized') onAuthFail()
    else {
      const text = reply.error === 'no_department' ? 'لا يوجد قسم مسجل لك.' : mobileErrorText(reply)
      setMessage({ ok: false, text })
    }
  }

  // While a call runs, the form is inert and the button disabled, so a second press can't send.
  // The button also needs two characters besides outer spaces.
  return (
    <>
      <ServiceHeader title="تعميم" onBack={onBack} />
      <form inert={sending} onSubmit={send} className={`${CARD} grid grid-cols-1 gap-3`}>
        <p className="text-sm leading-6 text-slate-600">
          يصل التعميم لكل موظف كرسالة رسمية منك، ويمكنهم الرد عليك. استخدمه للأمور الرسمية فقط.
        </p>
        <label className="grid grid-cols-1 gap-1 text-sm font-medium">
          إلى
          <select
            data-testid="cast-target"
            value={target}
            onChange={event => change({ target: event.target.value })}
            className={FIELD}
          >
            <option value="dept">{['قسمي', scope.department].filter(Boolean).join(' — ')}</option>
            {scope.scope === 'all' && (
              <>
                <option value="all">كل الشركة</option>
                {scope.departments.map(name => (
                  <option key={name}>{name}</option>
                ))}
              </>
            )}
          </select>
        </label>
        <label className="grid grid-cols-1 gap-1 text-sm font-medium">
          نص التعميم
          <textarea
            data-testid="cast-body"
            rows={5}
            maxLength={2000}
            value={body}
            onChange={event => change({ body: event.target.value })}
            className={FIELD}
          />
        </label>
        <StatusMessage m={message} />
        <button type="submit" data-testid="cast-send" disabled={sending || body.trim().length < 2} className={PRIMARY}>
          {sending ? 'جارٍ الإرسال...' : 'إرسال التعميم'}
        </button>
      </form>
    </>
  )
}
