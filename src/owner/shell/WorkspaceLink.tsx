import { LayoutGrid } from 'lucide-react'
import { useLanguage } from '../../foundation/text/language'
import { consoleText } from '../texts'

/** Leads to the web app that companies use, which would send an operator back here if he didn't ask to stay. */
export function WorkspaceLink({ testId, className }: { testId: string; className: string }) {
  const { lang } = useLanguage()
  return (
    <a href="/?workspace=1" data-testid={testId} className={className}>
      <LayoutGrid aria-hidden className="size-4 shrink-0" />
      {consoleText(lang, 'open_workspace')}
    </a>
  )
}
