/*
 * Shows the latest log entries of the recurring templates in a table, for all templates or for one
 * that is picked above it. The picked id goes to the server read as its argument, so the filter
 * also reaches entries that the unfiltered page had no room for. The columns turn each entry's
 * time, kind and author into text in the current language.
 */
import { useMemo, useState } from 'react'
import type { RecurringTemplate } from '../../foundation/backend/schema'
import { useServerPage } from '../../foundation/backend/serverPages'
import { Badge, type BadgeTone } from '../../foundation/kit/Badge'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { inputCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { pickLang } from '../../foundation/text/pickLang'
import { RECURRING_EVENT_KINDS } from './labels'
import { reportTabText } from './managerTexts'
import { type ActivityEntry, activityDetailText } from './recurringActivity'
import { readActivity } from './recurringRuns'
import { useRecurringChanges } from './recurringTables'

/**
 * This is the page size asked of the server. Older entries beyond it aren't shown, and picking one
 * template makes room for more of its own.
 */
const LATEST = 300

/** Who did what with the templates, and what became of their cycles. */
export function ActivityTab({ templates }: { templates: readonly RecurringTemplate[] }) {
  const { t, lang } = useLanguage()
  // Holds the id of the picked template, or the value of the first option, which stands for all of
  // them.
  const [template, setTemplate] = useState('')
  // A count of null means that no page has been loaded yet. An error takes the table's place only
  // then; if a later read fails, the table stays.
  const activity = useServerPage(readActivity, template, { size: LATEST, version: useRecurringChanges() })
  // The columns depend on the language alone, so the same array is kept from one render to the
  // next.
  const columns = useMemo(() => activityColumns(lang), [lang])
  return (
    <div data-testid="rec-activity" className="grid grid-cols-1 gap-2">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 text-slate-600 text-sm">
        <select
          data-testid="rec-activity-filter"
          aria-label={reportTabText(lang, 'template')}
          value={template}
          onChange={({ target }) => setTemplate(target.value)}
          className={`${inputCls} w-64!`}
        >
          <option value="">{reportTabText(lang, 'all_templates')}</option>
          {templates.map(({ id, title }) => (
            <option key={id} value={id}>
              {title}
            </option>
          ))}
        </select>
        <span className="max-sm:hidden">{reportTabText(lang, 'log_note')}</span>
      </div>
      {activity.error && activity.count === null ? (
        <NotLoaded id="rec-activity" onRetry={activity.retry} />
      ) : (
        <ReportTable
          noExport
          columns={columns}
          rows={activity.rows}
          empty={activity.count === null ? t('ss_loading') : reportTabText(lang, 'no_activity')}
        />
      )}
    </div>
  )
}

/**
 * Kinds that aren't listed here get the tone 'info' where the badge is drawn, so a new kind works
 * without an entry.
 */
const TONES: Partial<Record<ActivityEntry['kind'], BadgeTone>> = {
  failed: 'risk',
  stopped: 'none',
  deleted: 'none',
  paused: 'warn',
  generated_auto: 'good',
  generated_manual: 'good',
}

/**
 * This constant stands below the component that uses it, which works because it is called only
 * while rendering, after the whole module has run.
 */
const activityColumns = (lang: Lang): ReportColumn<ActivityEntry>[] => [
  {
    key: 'at',
    label: { ar: 'الوقت', en: 'When' },
    ltr: true,
    // Cuts off the seconds and the zone: '2026-02-15 01:00:00 (GMT+3)' becomes '2026-02-15 01:00'.
    text: ({ at }) => riyadhTimestamp(at).slice(0, 16),
  },
  { key: 'template', label: { ar: 'القالب', en: 'Template' }, strong: true },
  {
    key: 'kind',
    label: { ar: 'الحدث', en: 'Event' },
    card: 'plain',
    // The plain text and the badge below look up the same word, so they have to change together.
    text: ({ kind }) => pickLang(RECURRING_EVENT_KINDS[kind], lang),
    render: ({ kind }) => <Badge tone={TONES[kind] ?? 'info'} text={pickLang(RECURRING_EVENT_KINDS[kind], lang)} />,
  },
  {
    key: 'detail',
    label: { ar: 'التفاصيل', en: 'Details' },
    noSort: true,
    text: entry => activityDetailText(entry, lang),
  },
  {
    key: 'by',
    label: { ar: 'بواسطة', en: 'By' },
    // An entry without an author, be it null or an empty name, is shown as done by the system.
    text: ({ by }) => by || reportTabText(lang, 'system'),
  },
]
