import { useMemo } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { listState } from '../../foundation/backend/useTenantTable'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { Notice } from '../../foundation/kit/notices/Notice'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { type LiabilityRow, liabilitiesSummary } from './liabilitiesSummary'
import { liabilityText } from './texts'

/** What the company owes its people beside their pay. */
export function LiabilitiesScreen() {
  const { lang } = useLanguage()
  const source = useSharedTable('employees')
  const { loading, onRetry, capped } = listState(source)
  const today = todayISO()
  const summary = useMemo(() => liabilitiesSummary({ employees: source.rows, today }), [source.rows, today])
  const columns = useMemo(() => liabilityColumns(lang), [lang])
  const text = (key: Parameters<typeof liabilityText>[1]) => liabilityText(lang, key)

  if (loading && summary.count === 0) return <ScreenLoading />
  const figures: [Parameters<typeof liabilityText>[1], string][] = [
    ['eosb', SAR(summary.totalTermination)],
    ['eosbr', SAR(summary.totalResignation)],
    ['gosier', SAR(summary.gosiEmployer)],
    ['gosiee', SAR(summary.gosiEmployee)],
    ['gross', SAR(summary.monthlyGross)],
    ['saud', `${summary.saudizationPct}%`],
  ]
  const { saudi, count, missingHire } = summary
  return (
    <div data-testid="hr-liabilities">
      <ListPage
        id="liab"
        title={text('title')}
        subtitle={text('subtitle')}
        onRetry={count === 0 ? onRetry : undefined}
        notices={
          missingHire > 0 && (
            <Notice tone="warn" testId="liab-missing">
              {fillCounts(text('missing'), { n: formatInt(missingHire) })}
            </Notice>
          )
        }
        figures={
          count > 0 &&
          !capped && (
            <FigureRow
              items={figures.map(([key, value]) => ({
                id: key,
                testId: `liab-${key}`,
                label: text(key),
                value,
                sub:
                  key === 'saud'
                    ? fillCounts(text('saudi_of'), { saudi: formatInt(saudi), count: formatInt(count) })
                    : undefined,
              }))}
            />
          )
        }
      >
        <ReportTable
          id="liab"
          title={text('title')}
          exportName="hr-liabilities"
          index
          orientation="landscape"
          columns={columns}
          rows={summary.rows}
          hideTotals={capped}
          empty={text('none')}
          extraNotes={[text('note')]}
        />
        <p className="text-slate-600 text-sm leading-6">{text('note')}</p>
      </ListPage>
    </div>
  )
}

const liabilityColumns = (lang: Lang): ReportColumn<LiabilityRow>[] => {
  const text = (key: Parameters<typeof liabilityText>[1]) => liabilityText(lang, key)
  return [
    { key: 'name', label: text('employee'), strong: true },
    { key: 'department', label: text('department') },
    {
      key: 'nationality',
      label: text('nationality'),
      card: 'none',
      text: ({ isSaudi }) => text(isSaudi ? 'saudi' : 'not_saudi'),
    },
    { key: 'hireDate', label: text('hire_date'), type: 'date' },
    { key: 'years', label: text('years'), type: 'num' },
    { key: 'gross', label: text('wage'), type: 'money', total: 'sum' },
    { key: 'eosbTermination', label: text('by_termination'), type: 'money', total: 'sum', strong: true },
    { key: 'eosbResignation', label: text('by_resignation'), type: 'money', total: 'sum' },
    { key: 'gosiEmployer', label: text('gosi_employer'), type: 'money', total: 'sum' },
    { key: 'gosiEmployee', label: text('gosi_employee'), type: 'money', total: 'sum' },
  ]
}
