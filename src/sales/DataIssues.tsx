import { useContext } from 'react'
import { Notice } from '../foundation/kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../foundation/kit/theme'
import { issueMessage } from '../foundation/tax/taxDataIssues'
import { useLanguage } from '../foundation/text/language'
import { WorkspaceContext } from '../foundation/workspace'

interface DataIssuesProps {
  issues: string[]
  title?: string
  testId: string
  className: string
}

/** What a tax invoice lacks of the details that the authority asks for. It keeps nobody from going on. */
export function DataIssues({ issues, title, testId, className }: DataIssuesProps) {
  const { t, lang } = useLanguage()
  const workspace = useContext(WorkspaceContext)
  if (issues.length === 0) return null

  const ofSeller = issues.some(issue => !issue.startsWith('buyer'))
  const mend = ofSeller && workspace?.access.views.includes('settings') && (
    <button
      type="button"
      data-testid={`${testId}-mend`}
      onClick={() => workspace.navigation.goTab('settings', { tab: 'company' })}
      className={`${secondaryBtnCls} ${compactBtnCls}`}
    >
      {t('nav_settings')}
    </button>
  )
  return (
    <Notice tone="warn" role="alert" title={title} action={mend} testId={testId} className={className}>
      <ul className="list-disc ps-5">
        {issues.map(issue => (
          <li key={issue}>{issueMessage(issue, lang)}</li>
        ))}
      </ul>
    </Notice>
  )
}
