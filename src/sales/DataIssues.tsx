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
    <div
      role="alert"
      data-testid={testId}
      className={`rounded-lg bg-amber-50 px-4 py-3 text-sm text-amber-900 ${className}`}
    >
      {title && <strong className="mb-1 block font-semibold">{title}</strong>}
      <ul className="list-disc ps-5">
        {issues.map(issue => (
          <li key={issue}>{issueMessage(issue, lang)}</li>
        ))}
      </ul>
    </div>
  )
}
