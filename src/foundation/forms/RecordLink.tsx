import type { LucideIcon } from 'lucide-react'
import { useAboutRecord } from '../kit/presses/recordAround'
import { iconBtnCls } from '../kit/theme'

interface RecordLinkProps {
  testId?: string
  href: string
  name: string
  icon: LucideIcon
}

/** A sign that leads to somebody else's page or app with what it needs of a record, and says which record that is. */
export function RecordLink({ testId, href, name, icon: Icon }: RecordLinkProps) {
  const about = useAboutRecord()
  return (
    <a
      {...about()}
      data-testid={testId}
      href={href}
      target="_blank"
      rel="noreferrer"
      title={name}
      aria-label={name}
      className={iconBtnCls}
    >
      <Icon aria-hidden className="size-4" />
    </a>
  )
}
