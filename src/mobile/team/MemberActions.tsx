import { type FormEvent, useState } from 'react'
import { formatTimeOfDay } from '../../attendance/zoneMath'
import { toLatinDigits } from '../../foundation/text/numbers'
import { callMobileApi } from '../callMobileApi'
import { mobileErrorText } from '../errorTexts'
import { DateTextInput, FIELD, PRIMARY } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'
import { useDraft } from '../useDraft'

type Order = 'ot' | 'remote'
const ORDERS: Record<Order, string> = { ot: 'أمر إضافي', remote: 'عن بُعد' }

interface MemberActionsProps {
  employee: string
  /** For which he orders, unless he types another. */
  day: string
  onOrdered: () => void
  onAuthFail: () => void
}

/** What a supervisor orders for somebody of his team. */
export function MemberActions({ employee, day, onOrdered, onAuthFail }: MemberActionsProps) {
  const [open, setOpen] = useState<Order | null>(null)
  const [date, setDate] = useState(day)
  const [minutes, setMinutes] = useState('60')
  const { draft: reason, write: setReason, clear } = useDraft(`order-${employee}`, () => '')
  const [sending, setSending] = useState(false)
  const [message, setMessage] = useState<Status | null>(null)

  async function send(event: FormEvent) {
    event.preventDefault()
    setSending(true)
    setMessage(null)
    const why = reason.trim()
    const reply = await (open === 'ot'
      ? callMobileApi<{ until?: string }>('ot_order', { employee, date, minutes: Number(minutes), reason: why })
      : callMobileApi<{ until?: string }>('remote_grant', { employee, date, on: true, reason: why || null }))
    setSending(false)
    if (reply.ok) {
      const isOver = reply.until ? ` انتهى وقته، فاحتُسب أنه بقي حتى ${formatTimeOfDay(reply.until)}.` : ''
      setMessage({
        ok: true,
        text: open === 'ot' ? `تم إصدار أمر العمل الإضافي وإشعار الموظف.${isOver}` : 'تم منح يوم العمل عن بُعد.',
      })
      clear()
      setOpen(null)
      onOrdered()
    } else if (reply.error === 'unauthorized') onAuthFail()
    else setMessage({ ok: false, text: mobileErrorText(reply) })
  }

  return (
    <>
      <div className="flex gap-2">
        {(Object.keys(ORDERS) as Order[]).map(order => (
          <button
            key={order}
            type="button"
            data-testid={`act-${order}`}
            aria-expanded={open === order}
            onClick={() => setOpen(open === order ? null : order)}
            className="min-h-11 rounded-xl border border-slate-300 px-3 text-sm aria-expanded:border-brand aria-expanded:bg-brand-soft"
          >
            {ORDERS[order]}
          </button>
        ))}
      </div>
      <StatusMessage m={message} />
      {open && (
        <form data-testid="act-form" onSubmit={send} className="grid grid-cols-1 gap-3">
          <DateTextInput label="التاريخ" value={date} onChange={setDate} />
          {open === 'ot' && (
            <label className="grid grid-cols-1 gap-1 text-sm font-medium">
              المدة بالدقائق (مضاعفات 15)
              <input
                inputMode="numeric"
                data-testid="act-minutes"
                value={minutes}
                onChange={event => setMinutes(toLatinDigits(event.target.value).replace(/\D/g, ''))}
                className={FIELD}
              />
            </label>
          )}
          <label className="grid grid-cols-1 gap-1 text-sm font-medium">
            {open === 'ot' ? 'السبب' : 'السبب (اختياري)'}
            <input
              data-testid="act-reason"
              maxLength={300}
              value={reason}
              onChange={event => setReason(event.target.value)}
              className={FIELD}
            />
          </label>
          <button
            type="submit"
            data-testid="act-send"
            disabled={sending || (open === 'ot' && reason.trim().length < 3)}
            className={PRIMARY}
          >
            إرسال
          </button>
        </form>
      )}
    </>
  )
}
