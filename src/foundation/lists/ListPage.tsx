import type { ReactNode } from 'react'
import { BriefNotices } from '../kit/notices/Notice'
import { NotLoaded } from '../kit/screens/NotLoaded'
import { PageHeading } from '../kit/screens/PageHeading'

interface ListPageProps {
  /** Root of its test ids. */
  id: string
  title?: string
  subtitle?: string
  /** One of the buttons is filled: the way to a new record. */
  actions?: ReactNode
  /** What must be known before the list is read. */
  notices?: ReactNode
  /** What the list comes to: a `FigureRow`, with charts that stay folded until somebody wants them. */
  figures?: ReactNode
  /** Reads the records again; given where they couldn't be read. */
  onRetry?: () => void
  /** The table, with search and filters in its toolbar. */
  children: ReactNode
}

/** The page of every list: its head in one line, a slim row of figures, and then the records. */
export const ListPage = ({ id, title, subtitle, actions, notices, figures, onRetry, children }: ListPageProps) => (
  <div data-list className="grid grid-cols-1 gap-1.5">
    <PageHeading title={title} subtitle={subtitle} actions={actions} />
    <BriefNotices value>{notices}</BriefNotices>
    {onRetry ? (
      <NotLoaded id={id} onRetry={onRetry} />
    ) : (
      <>
        {figures}
        {children}
      </>
    )}
  </div>
)
