import { useMemo } from 'react'
import { labelTemplate } from '../../../foundation/barcodes/labels'
import { EmptyNote } from '../../../foundation/kit/notices/EmptyNote'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { DataTable } from '../../../foundation/lists/table/DataTable'
import { riyadhTimestamp } from '../../../foundation/text/dates'
import { type Lang, useLanguage } from '../../../foundation/text/language'
import { labelPanelText } from './texts'
import type { LabelJob, useLabelLog } from './useLabelLog'

/** What was sent to the label printer lately, and by whom. */
export function LabelJobs({ jobs, state }: Pick<ReturnType<typeof useLabelLog>, 'jobs' | 'state'>) {
  const { lang, t } = useLanguage()
  const columns = useMemo(() => jobColumns(lang), [lang])
  if (state === 'loading') return null
  if (state === 'failed' && jobs.length === 0) return <EmptyNote text={t('ss_err_load')} />
  return <DataTable cols={columns} rows={jobs} empty={labelPanelText(lang, 'no_jobs')} noSort />
}

const jobColumns = (lang: Lang): ReportColumn<LabelJob>[] => {
  const text = (key: Parameters<typeof labelPanelText>[1]) => labelPanelText(lang, key)
  return [
    {
      key: 'created_at',
      label: text('time'),
      ltr: true,
      strong: true,
      text: ({ created_at }) => riyadhTimestamp(created_at).slice(0, 16),
    },
    { key: 'operator', label: text('operator') },
    { key: 'warehouse', label: text('warehouse'), text: ({ warehouse }) => warehouse ?? text('all') },
    { key: 'template', label: text('template'), text: ({ template }) => labelTemplate(template).name[lang] },
    { key: 'total_labels', label: text('labels'), type: 'num' },
    { key: 'outcome', label: text('outcome'), text: () => text('sent_to_print') },
  ]
}
