import { useCallback, useState } from 'react'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import { useFigures } from '../../foundation/backend/useFigures'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import type { LetterheadSettings } from '../../foundation/paper/reportSpec'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { AuditResults } from './AuditResults'
import { AuditSearchForm } from './AuditSearchForm'
import type { AuditFilter } from './auditSearch'
import { fieldName } from './auditWords'
import { auditText } from './texts'

export const SQL_AUDIT = '20261014600000_audit_log.sql'

/** Lets administrators search who changed what in the company's records. */
export function AuditLogPanel({ settings = {} }: { settings?: LetterheadSettings }) {
  const { lang } = useLanguage()
  const { figures, error, retry } = useFigures('audit_summary', {})
  const [applied, setApplied] = useState<AuditFilter | null>(null)
  const nameOf = useFieldNames()
  const text = (key: Parameters<typeof auditText>[1]) => auditText(lang, key)

  if (isNotEnabled(error)) {
    return (
      <Notice tone="warn" testId="audit-not-enabled">
        {text('not_enabled')} <b dir="ltr">{SQL_AUDIT}</b>
      </Notice>
    )
  }
  if (error && !figures) return <NotLoaded id="audit" onRetry={retry} />
  return (
    <DashCard
      testId="audit-log"
      title={text('title')}
      action={
        figures && (
          <span data-testid="audit-counts" className="text-slate-600 text-sm">
            {text('logged')}: {formatInt(figures.logged)} · {text('deletions')}: {formatInt(figures.deletions)}
          </span>
        )
      }
    >
      <p className="mb-4 max-w-prose text-slate-600 text-sm">{text('hint')}</p>
      <AuditSearchForm choices={figures} nameOf={nameOf} onSearch={setApplied} />
      {applied && <AuditResults filter={applied} settings={settings} nameOf={nameOf} />}
    </DashCard>
  )
}

/** What people call the columns of the tables. */
function useFieldNames() {
  const { lang, tryText } = useLanguage()
  return useCallback((column: string) => fieldName(column, lang, tryText), [lang, tryText])
}
