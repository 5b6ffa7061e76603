import { MessagesSquare } from 'lucide-react'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { iconBtnCls } from '../../foundation/kit/theme'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { useHasUnread } from './teamNews'

/** Stands in the frame's bar, where it covers nothing, and tells when somebody wrote. */
export function MessengerButton({ onClick }: { onClick: () => void }) {
  const { t } = useLanguage()
  const hasUnread = useHasUnread()
  const hubReady = useStore(tenantContext, context => context.p4c === true)
  if (!hubReady) return null
  return (
    <button
      type="button"
      data-testid="messenger-btn"
      aria-label={t('chat_title')}
      title={t('chat_title')}
      onClick={onClick}
      className={`${iconBtnCls} relative`}
    >
      <MessagesSquare aria-hidden className="size-5" />
      {hasUnread && <UnreadDot testId="chat-unread" className="absolute end-0.5 top-0.5" />}
    </button>
  )
}

export const UnreadDot = ({ testId, className = '' }: { testId?: string; className?: string }) => (
  <span data-testid={testId} className={`size-2.5 shrink-0 rounded-full bg-rose-700 ${className}`} />
)
