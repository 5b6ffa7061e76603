import { CircleAlert, CircleCheck } from 'lucide-react'

export interface Status {
  ok: boolean
  text: string
}

/** How the last thing that the employee did went. */
export function StatusMessage({ m }: { m: Status | null }) {
  if (!m) return null
  const Icon = m.ok ? CircleCheck : CircleAlert
  const look = m.ok ? 'bg-emerald-50 text-emerald-900' : 'bg-rose-50 text-rose-900'
  return (
    <p role="status" data-testid="status-message" className={`flex gap-2 rounded-xl p-3 text-sm leading-6 ${look}`}>
      <Icon aria-hidden className="mt-1 size-4 shrink-0" />
      {m.text}
    </p>
  )
}
