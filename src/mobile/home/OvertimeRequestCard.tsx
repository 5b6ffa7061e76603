import { LoaderCircle } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { callMobileApi } from '../callMobileApi'
import { minutesText } from '../checkIn/shiftPhase'
import type { EmployeeHome } from '../employeeHome'
import { mobileErrorText } from '../errorTexts'
import { CARD, FIELD, PRIMARY, SECONDARY } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'
import { useDraft } from '../useDraft'

const CHOICES = [30, 60, 90, 120, 180, 240]

const STATUSES = {
  pending: { text: 'طلب الإضافي بانتظار موافقة المشرف', look: 'bg-amber-100 text-amber-950' },
  approved: { text: 'الإضافي معتمد', look: 'bg-emerald-100 text-emerald-950' },
  rejected: { text: 'طلب الإضافي مرفوض', look: 'bg-rose-100 text-rose-950' },
}

interface OvertimeRequestCardProps {
  data: EmployeeHome
  reload: () => void
  onAuthFail: () => void
}

/** Where an employee at work asks to stay longer, and sees what became of it. */
export function OvertimeRequestCard({ data: { ot }, reload, onAuthFail }: OvertimeRequestCardProps) {
  const [open, setOpen] = useState(false)
  const { draft, write, clear } = useDraft('overtime', () => ({ minutes: 60, reason: '' }))
  const { minutes, reason } = draft
  const [sending, setSending] = useState(false)
  const [message, setMessage] = useState<Status | null>(null)
  const canAsk = !ot || ot.status === 'rejected'

  async function send(event: FormEvent) {
    event.preventDefault()
    setSending(true)
    setMessage(null)
    const reply = await callMobileApi('ot_request', { minutes, reason: reason.trim() })
    setSending(false)
    if (reply.ok) {
      setOpen(false)
      clear()
      reload()
    } else if (reply.error === 'unauthorized') onAuthFail()
    else setMessage({ ok: false, text: mobileErrorText(reply) })
  }

  return (
    <section data-testid="ot-card" className={`${CARD} grid grid-cols-1 gap-3`}>
      <h2 className="font-semibold">العمل الإضافي</h2>
      {ot && (
        <p className="flex flex-wrap items-center gap-2 text-sm">
          <span className={`rounded-full px-3 py-1 ${STATUSES[ot.status].look}`}>{STATUSES[ot.status].text}</span>
          {ot.status !== 'rejected' && minutesText(ot.minutes)}
        </p>
      )}
      {ot?.status === 'approved' && (
        <p className="text-sm leading-6 text-slate-600">
          لن يُسجَّل انصرافك تلقائياً عند نهاية الدوام: سجّله بنفسك، أو يُسجَّل تلقائياً بمجرد خروجك من نطاق العمل.
        </p>
      )}
      {canAsk && !open && (
        <button type="button" data-testid="ot-open" onClick={() => setOpen(true)} className={SECONDARY}>
          اطلب تمديد الدوام بعمل إضافي
        </button>
      )}
      {canAsk && open && (
        <form onSubmit={send} className="grid grid-cols-1 gap-3">
          <div className="flex flex-wrap gap-2">
            {CHOICES.map(choice => (
              <button
                key={choice}
                type="button"
                aria-pressed={choice === minutes}
                onClick={() => write({ ...draft, minutes: choice })}
                className="min-h-11 rounded-full border border-slate-300 px-4 text-sm aria-pressed:border-brand aria-pressed:bg-brand aria-pressed:text-white"
              >
                {minutesText(choice)}
              </button>
            ))}
          </div>
          <label className="grid grid-cols-1 gap-1 text-sm font-medium">
            سبب العمل الإضافي
            <textarea
              data-testid="ot-reason"
              rows={2}
              maxLength={300}
              placeholder="مثال: إنهاء إقفال الشهر"
              value={reason}
              onChange={event => write({ ...draft, reason: event.target.value })}
              className={FIELD}
            />
          </label>
          <StatusMessage m={message} />
          <div className="flex gap-2">
            <button
              type="submit"
              data-testid="ot-send"
              disabled={sending || reason.trim().length < 3}
              className={PRIMARY}
            >
              {sending && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
              إرسال للمشرف
            </button>
            <button type="button" onClick={() => setOpen(false)} className={SECONDARY}>
              إلغاء
            </button>
          </div>
        </form>
      )}
    </section>
  )
}
