import { RotateCw } from 'lucide-react'
import { useState } from 'react'
import type { EcomSyncLogEntry } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { statusColumn } from '../../foundation/records/statuses'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { SYNC_OUTCOME_TONES } from '../statuses'
import { storeTable } from '../storeTables'
import { ECOM_TEXTS, useEcomText } from '../texts'
import { useSyncLog } from './syncLog'

const OUTCOMES = { '': { ar: 'الكل', en: 'All' }, ...SYNC_OUTCOME_TONES }

/** What the stores' servers asked for lately, and what came of it. */
export function SyncLogPanel() {
  const { t, lang } = useLanguage()
  const text = useEcomText()
  const { rows: stores } = useKeptTable(storeTable)
  const log = useSyncLog()
  const [outcome, setOutcome] = useState<keyof typeof OUTCOMES>('')
  const nameOf = (id: string | null) => stores.find(one => one.id === id)?.name ?? '—'
  return (
    <ListPage id="ecl" title={text('log')} onRetry={log.error && log.count === null ? log.retry : undefined}>
      <ReportTable
        id="ecl"
        noExport
        columns={logColumns(lang, nameOf)}
        rows={outcome ? log.rows.filter(entry => entry.outcome === outcome) : log.rows}
        empty={log.count === null ? t('ss_loading') : text('none')}
        toolbar={
          <>
            <ChoiceSelect
              data-testid="ecl-outcome"
              aria-label={text('outcome')}
              choices={OUTCOMES}
              value={outcome}
              onChoose={setOutcome}
              className={`${inputCls} w-auto!`}
            />
            <button
              type="button"
              data-testid="ecl-refresh"
              aria-label={text('refresh')}
              title={text('refresh')}
              disabled={log.loading}
              onClick={log.retry}
              className={secondaryBtnCls}
            >
              <RotateCw aria-hidden className="size-4" />
            </button>
          </>
        }
      />
    </ListPage>
  )
}

const logColumns = (lang: Lang, nameOf: (store: string | null) => string): ReportColumn<EcomSyncLogEntry>[] => [
  {
    key: 'created_at',
    label: ECOM_TEXTS(lang, 'time'),
    ltr: true,
    strong: true,
    text: ({ created_at }) => riyadhTimestamp(created_at).slice(0, 19),
  },
  { key: 'store_id', label: ECOM_TEXTS(lang, 'store'), text: ({ store_id }) => nameOf(store_id) },
  { key: 'action', label: ECOM_TEXTS(lang, 'action'), ltr: true },
  { ...statusColumn(SYNC_OUTCOME_TONES, lang, ({ outcome }) => outcome), label: ECOM_TEXTS(lang, 'outcome') },
  { key: 'detail', label: ECOM_TEXTS(lang, 'detail'), ltr: true },
]
