import { RotateCw, TriangleAlert, WifiOff } from 'lucide-react'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import type { OutboxSummary } from '../offlineOutbox/outbox'
import { reviewText } from '../offlineOutbox/review/texts'
import { shiftText } from './texts'

interface OfflineSalesBarProps {
  online: boolean
  /** All that waits on this device. */
  sum: OutboxSummary
  syncing: boolean
  onSync: () => void
  /** Opens the sales that the server refused. */
  onReview?: () => void
}

const buttonCls =
  '-my-1 inline-flex min-h-9 shrink-0 cursor-pointer items-center gap-1.5 rounded-lg bg-white px-3 font-semibold text-slate-900 disabled:cursor-wait disabled:opacity-70'

/** Tells that the network is gone or sales wait for it. */
export function OfflineSalesBar({ online, sum, syncing, onSync, onReview }: OfflineSalesBarProps) {
  const { lang } = useLanguage()
  const { count, pending, attention } = sum
  if (online && count === 0) return null

  const look =
    attention > 0 ? 'bg-red-700 text-white' : online ? 'bg-amber-300 text-amber-950' : 'bg-slate-900 text-white'
  const Icon = attention > 0 ? TriangleAlert : WifiOff
  const waiting = fillCounts(shiftText(lang, 'sales'), { count })
  const refused = attention > 0 ? fillTemplate(shiftText(lang, 'need_review'), { count: attention }) : ''
  return (
    <div
      data-testid="pos-offline-bar"
      role="status"
      className={`flex items-center gap-2.5 rounded-xl px-3.5 py-2 text-sm shadow-lg ${look}`}
    >
      <Icon aria-hidden className="size-4 shrink-0" />
      <span className="min-w-0">
        {!online ? shiftText(lang, 'offline') : pending > 0 && shiftText(lang, 'waiting')}
        {count > 0 && (
          <b data-testid="pos-offline-count">
            {' ('}
            {waiting}
            {refused})
          </b>
        )}
      </span>
      {attention > 0 && onReview && (
        <button type="button" data-testid="pos-offline-review" onClick={onReview} className={buttonCls}>
          {reviewText(lang, 'review')}
        </button>
      )}
      {online && count > 0 && (
        <button type="button" data-testid="pos-offline-sync" disabled={syncing} onClick={onSync} className={buttonCls}>
          <RotateCw aria-hidden className={`size-4 ${syncing ? 'animate-spin' : ''}`} />
          {shiftText(lang, 'upload')}
        </button>
      )}
    </div>
  )
}
