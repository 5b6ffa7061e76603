import type { ReactNode } from 'react'
import { NotLoaded } from './NotLoaded'
import { ScreenLoading } from './ScreenLoading'

export interface OnceReadProps {
  id: string
  /** The records that a form begins with, such as prices, as long as they aren't all there (`unreadOf`). */
  unread?: { connected: boolean; refresh: () => Promise<void> }
  children: ReactNode
}

/** A form that would begin wrong without other records, once these were read. */
export function OnceRead({ id, unread, children }: OnceReadProps) {
  if (!unread) return children
  return unread.connected ? <ScreenLoading /> : <NotLoaded id={id} onRetry={unread.refresh} />
}
