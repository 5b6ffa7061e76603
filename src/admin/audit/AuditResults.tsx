import { useMemo, useState } from 'react'
import { pagesOf, readServerPages, useServerPage } from '../../foundation/backend/serverPages'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { Badge } from '../../foundation/kit/Badge'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { TwoLines } from '../../foundation/kit/TwoLines'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { ReportButtons } from '../../foundation/lists/report/ReportButtons'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import type { LetterheadSettings } from '../../foundation/paper/reportSpec'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { auditChangesText } from './auditChanges'
import { AUDIT_ACTIONS } from './auditLabels'
import { actionLabel, auditReportSpec, type ListedEntry, type NameOf, tableLabel, whenText } from './auditReport'
import { AUDIT_PAGE_SIZE, type AuditFilter, auditPeriodRange, auditQuestion } from './auditSearch'
import { auditText } from './texts'

/** As many as a browser writes into a file without a long wait. */
const MOST_EXPORTED = 200_000

const auditPages = pagesOf('audit_page')

interface AuditResultsProps {
  /** Another object searches again. */
  filter: AuditFilter
  settings: LetterheadSettings
  nameOf: NameOf
}

/** The entries that a search found, the newest first. */
export function AuditResults({ filter, settings, nameOf }: AuditResultsProps) {
  const { t, lang } = useLanguage()
  const [wanted, setWanted] = useState({ filter, size: AUDIT_PAGE_SIZE })
  const size = wanted.filter === filter ? wanted.size : AUDIT_PAGE_SIZE
  const question = useMemo(() => auditQuestion(filter, todayISO()), [filter])
  const { rows, count, error, retry } = useServerPage(auditPages, question, { size })
  const columns = useMemo(() => resultColumns(lang, nameOf), [lang, nameOf])

  const readAll = async (most = MOST_EXPORTED) => {
    try {
      return await readServerPages(auditPages, question, { limit: most })
    } catch (error) {
      tellFailure(error)
      throw error
    }
  }

  if (error && count === null) return <NotLoaded id="audit" onRetry={retry} />
  if (count === null) return <EmptyNote text={t('ss_loading')} />

  const left = count - rows.length
  return (
    <div className="mt-4 grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center justify-between gap-3">
        <strong data-testid="audit-count" className="font-semibold text-slate-900">
          {auditText(lang, 'results')}: {formatInt(count)}
        </strong>
        <ReportButtons
          report={() =>
            auditReportSpec({
              lang,
              settings,
              filter,
              rows,
              count,
              nameOf,
              range: auditPeriodRange(filter.period, todayISO(), filter),
            })
          }
          exportAll={readAll}
          total={count}
          exportName="audit-log"
          disabled={count === 0}
          testIds={{ print: 'audit-print', xlsx: 'audit-xlsx', csv: 'audit-csv' }}
        />
      </div>
      <div className="overflow-clip rounded-xl border border-slate-200">
        <DataTable noSort cols={columns} rows={rows} empty={auditText(lang, 'none')} />
      </div>
      {left > 0 && (
        <button
          type="button"
          data-testid="audit-more"
          onClick={() => setWanted({ filter, size: size + AUDIT_PAGE_SIZE })}
          className={`${secondaryBtnCls} justify-self-center`}
        >
          {auditText(lang, 'more')} ({formatInt(left)})
        </button>
      )}
    </div>
  )
}

const resultColumns = (lang: Lang, nameOf: NameOf): ReportColumn<ListedEntry>[] => [
  { key: 'created_at', label: auditText(lang, 'when'), text: whenText, ltr: true, card: 'plain' },
  { key: 'actor_email', label: auditText(lang, 'user'), text: ({ actor_email }) => actor_email || '—' },
  {
    key: 'action',
    label: auditText(lang, 'action'),
    card: 'plain',
    text: ({ action }) => actionLabel(action, lang),
    render: ({ action }) => <Badge tone={AUDIT_ACTIONS[action]?.tone ?? 'none'} text={actionLabel(action, lang)} />,
  },
  {
    key: 'table_name',
    label: auditText(lang, 'record'),
    card: 'name',
    text: ({ table_name, row_name }) => [tableLabel(table_name, lang), row_name].filter(Boolean).join(' — '),
    render: ({ table_name, row_name }) => <TwoLines main={tableLabel(table_name, lang)} more={row_name ?? ''} />,
  },
  {
    key: 'changes',
    label: auditText(lang, 'changes'),
    text: entry => auditChangesText(entry, nameOf, lang),
  },
]
