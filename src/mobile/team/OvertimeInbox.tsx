import { useState } from 'react'
import { callMobileApi } from '../callMobileApi'
import { minutesText } from '../checkIn/shiftPhase'
import { mobileErrorText } from '../errorTexts'
import { CARD, PRIMARY, SECONDARY } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'
import { useMobileData } from '../useMobileData'

interface OvertimeRequest {
  id: string
  name: string
  status: string
  minutes: number
  reason: string
}

const STATUSES: Record<string, [text: string, look: string]> = {
  pending: ['بانتظار قرارك', 'bg-amber-100 text-amber-950'],
  approved: ['معتمد', 'bg-emerald-100 text-emerald-950'],
}
const REJECTED = ['مرفوض', 'bg-rose-100 text-rose-950']

/** The overtime that a supervisor's team asks for. */
export function OvertimeInbox({ onAuthFail }: { onAuthFail: () => void }) {
  const { data, reload } = useMobileData<{ items: OvertimeRequest[] }>('ot_team', onAuthFail)
  const [deciding, setDeciding] = useState<string[]>([])
  const [message, setMessage] = useState<Status | null>(null)
  if (!data?.items.length) return null

  async function decide(id: string, approve: boolean) {
    setDeciding(ids => [...ids, id])
    setMessage(null)
    const reply = await callMobileApi('ot_decide', { id, approve })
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
        {data.items.map(({ id, name, status, minutes, reason }) => {
          const [text, look] = STATUSES[status] ?? REJECTED
          return (
            <li key={id} data-testid="ot-row" className="grid grid-cols-1 gap-2 py-3">
              <div className="flex flex-wrap items-center gap-2">
                <strong className="min-w-0 grow truncate">{name}</strong>
                <span className={`shrink-0 rounded-full px-3 py-1 text-xs ${look}`}>{text}</span>
              </div>
              <p className="text-sm wrap-break-word">
                {minutesText(minutes)} بعد نهاية الدوام — {reason}
              </p>
              {status === 'pending' && (
                <div className="grid grid-cols-2 gap-2">
                  <button
                    type="button"
                    data-testid="ot-approve"
                    disabled={deciding.includes(id)}
                    onClick={() => decide(id, true)}
                    className={PRIMARY}
                  >
                    اعتماد
                  </button>
                  <button
                    type="button"
                    data-testid="ot-reject"
                    disabled={deciding.includes(id)}
                    onClick={() => decide(id, false)}
                    className={SECONDARY}
                  >
                    رفض
                  </button>
                </div>
              )}
            </li>
          )
        })}
      </ul>
    </section>
  )
}
