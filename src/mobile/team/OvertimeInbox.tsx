import { useState } from 'react'
import { formatTimeOfDay } from '../../attendance/zoneMath'
import { StepButton } from '../../foundation/forms/StepButton'
import { todayISO } from '../../foundation/text/dates'
import { ltr } from '../../foundation/text/ltr'
import { callMobileApi } from '../callMobileApi'
import { minutesText } from '../checkIn/shiftPhase'
import { mobileErrorText } from '../errorTexts'
import { CARD, PRIMARY, SECONDARY } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'

export interface OvertimeRequest {
  id: string
  name: string
  status: string
  minutes: number
  reason: string
  date: string
  /** By a supervisor, whom nobody asked. */
  ordered: boolean
  /** The employee hasn't left yet. */
  open: boolean
  /** What waits and is over already: until when he counts as there if it is approved, a clock on the wall. */
  until?: string
}

const STATUSES: Record<string, [text: string, look: string]> = {
  pending: ['بانتظار قرارك', 'bg-amber-100 text-amber-950'],
  approved: ['معتمد', 'bg-emerald-100 text-emerald-950'],
}
const REJECTED = ['مرفوض', 'bg-rose-100 text-rose-950']

interface OvertimeInboxProps {
  items: OvertimeRequest[]
  reload: () => Promise<void>
  onAuthFail: () => void
}

/** The overtime that a supervisor's team asks for, and what was ordered. */
export function OvertimeInbox({ items, reload, onAuthFail }: OvertimeInboxProps) {
  const [deciding, setDeciding] = useState<string[]>([])
  const [message, setMessage] = useState<Status | null>(null)
  if (items.length === 0) return null

  async function decide({ id, status }: OvertimeRequest, approve: boolean) {
    setDeciding(ids => [...ids, id])
    setMessage(null)
    const reply = await callMobileApi('ot_decide', { id, approve, was: status })
    if (reply.ok) await reload()
    else if (reply.error === 'unauthorized') onAuthFail()
    else setMessage({ ok: false, text: mobileErrorText(reply) })
    setDeciding(ids => ids.filter(other => other !== id))
  }

  return (
    <section data-testid="ot-inbox" className={`${CARD} grid grid-cols-1 gap-3`}>
      <h3 className="font-semibold">طلبات العمل الإضافي</h3>
      <StatusMessage m={message} />
      <ul className="divide-y divide-slate-200">
        {items.map(item => {
          const { id, name, status, minutes, reason, date, ordered, open, until } = item
          const [text, look] = STATUSES[status] ?? REJECTED
          return (
            <li key={id} data-testid="ot-row" className="grid grid-cols-1 gap-2 py-3">
              <div className="flex flex-wrap items-center gap-2">
                <strong className="min-w-0 grow truncate">{name}</strong>
                <span className={`shrink-0 rounded-full px-3 py-1 text-xs ${look}`}>{text}</span>
              </div>
              <p className="text-sm wrap-break-word">
                {ordered && 'أمر إضافي · '}
                {date !== todayISO() && `${ltr(date)} · `}
                {minutesText(minutes)} بعد نهاية الدوام — {reason}
              </p>
              {until && (
                <p data-testid="ot-until" className="text-slate-600 text-sm">
                  انتهى وقته: باعتماده يُحتسب أنه بقي حتى {formatTimeOfDay(until)}.
                </p>
              )}
              {status === 'pending' && (
                <div className="grid grid-cols-2 gap-2">
                  <StepButton
                    testId="ot-approve"
                    disabled={deciding.includes(id)}
                    onStep={() => decide(item, true)}
                    look={PRIMARY}
                  >
                    اعتماد
                  </StepButton>
                  <StepButton
                    testId="ot-reject"
                    disabled={deciding.includes(id)}
                    onStep={() => decide(item, false)}
                    look={SECONDARY}
                  >
                    رفض
                  </StepButton>
                </div>
              )}
              {status === 'approved' && open && (
                <StepButton
                  testId="ot-withdraw"
                  disabled={deciding.includes(id)}
                  onStep={() => decide(item, false)}
                  look={SECONDARY}
                >
                  إلغاء الإضافي
                </StepButton>
              )}
            </li>
          )
        })}
      </ul>
    </section>
  )
}
