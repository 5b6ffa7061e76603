import { Notice } from '../foundation/kit/Notice'
import { issueMessage } from '../foundation/tax/taxDataIssues'
import { useLanguage } from '../foundation/text/language'

interface DataIssuesProps {
  issues: string[]
  title?: string
  testId: string
  className: string
}

/** What a tax invoice lacks of the details that the authority asks for. It keeps nobody from going on. */
export function DataIssues({ issues, title, testId, className }: DataIssuesProps) {
  const { lang } = useLanguage()
  if (issues.length === 0) return null
  return (
    <Notice tone="warn" role="alert" title={title} testId={testId} className={className}>
      <ul className="list-disc ps-5">
        {issues.map(issue => (
          <li key={issue}>{issueMessage(issue, lang)}</li>
        ))}
      </ul>
    </Notice>
  )
}
