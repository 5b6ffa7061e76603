import { ArrowLeft, ArrowRight, BookUser } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { HubDataCard, HubEmptyState } from '../../foundation/collaboration/cards'
import { moduleScreen } from '../../foundation/kit/screens/moduleScreen'
import { compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { useHubCards } from '../useHubCards'
import { type DirectoryEntry, directoryEntries, filterDirectory } from './directory'
import { PersonCard, PersonDetail } from './PersonCard'
import { directoryText } from './texts'

const DirectoryScreen = moduleScreen(() => import('./DirectoryScreen'), 'DirectoryScreen')

const FEW = 6

/** Finds a colleague. */
export function DirectoryCard() {
  const { t, lang, dir } = useLanguage()
  const { cards, state } = useHubCards()
  const [query, setQuery] = useState('')
  const [department, setDepartment] = useState('')
  const [viewed, setViewed] = useState<DirectoryEntry | null>(null)
  const [open, setOpen] = useState(false)

  // The whole register is read once somebody looks for more than the latest.
  const filtered = query.trim() !== '' || department !== ''
  const { rows, loading } = useSharedTable('employees', filtered || open)
  const everybody = useMemo(() => directoryEntries(rows), [rows])
  const sought = useDeferredValue(query)
  const found = useMemo(
    () => (filtered ? filterDirectory(everybody, { query: sought, department }) : null),
    [filtered, everybody, sought, department],
  )
  const latest = useMemo(() => directoryEntries(cards?.directory.people ?? []), [cards])

  const people = found?.slice(0, FEW) ?? latest
  const count = found?.length ?? cards?.directory.count ?? 0
  const Arrow = dir === 'rtl' ? ArrowLeft : ArrowRight
  return (
    <HubDataCard
      testId="card-directory"
      title={t('ss_dir_title')}
      icon={BookUser}
      about="people"
      state={state}
      action={
        <button
          type="button"
          data-testid="dir-open"
          onClick={() => setOpen(true)}
          className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
        >
          {t('ss_dir_open')}
          <Arrow aria-hidden className="size-3.5" />
        </button>
      }
    >
      {cards?.directory.count === 0 ? (
        <HubEmptyState text={t('ss_dir_empty')} hint={t('ss_dir_empty_hint')} art="directory/phone-directory" />
      ) : (
        <>
          <div className="flex flex-wrap gap-2 pt-1 pb-2">
            <SearchBox testId="dir-search" value={query} onChange={setQuery} placeholder={t('ss_dir_search')} />
            <select
              data-testid="dir-dept"
              aria-label={t('ss_f_department')}
              value={department}
              onChange={({ target }) => setDepartment(target.value)}
              className={`${inputCls} min-w-0 shrink basis-36 grow max-w-full`}
            >
              <option value="">{t('ss_dir_all_depts')}</option>
              {cards?.directory.departments.map(name => (
                <option key={name}>{name}</option>
              ))}
            </select>
          </div>
          {people.length > 0 ? (
            <div className="divide-y divide-slate-100">
              {people.map(entry => (
                <PersonCard key={entry.id} entry={entry} compact onView={() => setViewed(entry)} />
              ))}
            </div>
          ) : (
            !loading && (
              <HubEmptyState text={t('ss_dir_none')} hint={t('ss_dir_none_hint')} art="directory/phone-directory" />
            )
          )}
          {count > FEW && (
            <p className="pt-2 text-slate-600 text-xs">
              +{fillCounts(directoryText(lang, 'people'), { n: count - FEW })}
            </p>
          )}
        </>
      )}
      {viewed && <PersonDetail entry={viewed} onClose={() => setViewed(null)} />}
      {open && <DirectoryScreen onClose={() => setOpen(false)} />}
    </HubDataCard>
  )
}
