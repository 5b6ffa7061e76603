import { useMemo } from 'react'
import type { RequestStep, WorkflowRequest } from '../../foundation/backend/schema'
import { Badge } from '../../foundation/kit/Badge'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { momentText } from '../momentText'
import { requestScreenText } from '../screenTexts'
import { type StageTiming, stageTimings } from '../stageTimings'
import { departmentLabel } from '../texts'

interface StageTimesProps {
  request: WorkflowRequest
  steps: RequestStep[]
}

/** How long a request was, or is, with each department. */
export function StageTimes({ request, steps }: StageTimesProps) {
  const { lang } = useLanguage()
  const columns = useMemo(() => timeColumns(lang), [lang])
  return (
    <div data-testid="req-timings" className="rounded-lg border border-slate-200">
      <DataTable noSort cols={columns} rows={stageTimings(request, steps)} />
    </div>
  )
}

function timeColumns(lang: Lang): ReportColumn<StageTiming>[] {
  const text = (key: Parameters<typeof requestScreenText>[1]) => requestScreenText(lang, key)
  const verdict = ({ sla, late, hours }: StageTiming) =>
    sla === null || hours === null ? '—' : text(late ? 'stage_late' : 'stage_ok')
  return [
    {
      key: 'department',
      label: text('stage'),
      card: 'name',
      text: ({ department, actedBy }) =>
        [departmentLabel(lang, department), shownPerson(actedBy, lang)].filter(Boolean).join(' · '),
    },
    {
      key: 'startedAt',
      label: text('since'),
      ltr: true,
      // A stage after the one that rejected never began.
      text: ({ startedAt, hours }) => (hours === null ? '—' : momentText(startedAt)),
    },
    { key: 'hours', label: text('tl_hours'), type: 'qty', value: ({ hours }) => hours ?? '—' },
    { key: 'sla', label: text('tl_sla'), type: 'num', value: ({ sla }) => sla ?? '—' },
    {
      key: 'late',
      label: text('status'),
      card: 'plain',
      text: verdict,
      render: timing => {
        const found = verdict(timing)
        return found === '—' ? found : <Badge tone={timing.late ? 'risk' : 'good'} text={found} />
      },
    },
  ]
}
