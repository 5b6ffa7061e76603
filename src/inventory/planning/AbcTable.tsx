import { useMemo } from 'react'
import { Badge, type BadgeTone } from '../../foundation/kit/Badge'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type Lang, useLanguage } from '../../foundation/text/language'
import type { AbcClass, AbcRow } from './abcClasses'
import { PlanningTable } from './PlanningTable'
import { itemColumn, shareColumn, unitsColumn } from './planningColumns'
import { planningText } from './texts'
import type { PlanningPartProps } from './useSupplyPlanning'

const TONES: Record<AbcClass, BadgeTone> = { A: 'good', B: 'info', C: 'warn', X: 'none' }

const abcColumns = (lang: Lang): ReportColumn<AbcRow>[] => [
  itemColumn(lang),
  unitsColumn(lang),
  { key: 'value', label: planningText(lang, 'amount'), type: 'money', total: 'sum', card: 'figure' },
  shareColumn(lang),
  {
    key: 'cls',
    label: planningText(lang, 'cls'),
    card: 'plain',
    text: ({ cls }) => cls,
    render: ({ cls }) => <Badge tone={TONES[cls]} text={cls} />,
  },
]

/** Which items make up most of what is sold. */
export function AbcTable({ planning, focus }: PlanningPartProps) {
  const { lang } = useLanguage()
  const columns = useMemo(() => abcColumns(lang), [lang])
  return (
    <PlanningTable
      tab="abc"
      id="sc-abc-table"
      exportName="abc-analysis"
      columns={columns}
      rows={planning.abc}
      rowKey="code"
      rowProps={({ code, cls }) => ({ 'data-testid': `abc-row-${code}`, 'data-cls': cls })}
      focus={focus}
    />
  )
}
