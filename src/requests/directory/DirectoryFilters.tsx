/*
 * Renders the controls that narrow and order a list of directory entries, and keeps no state of
 * its own. Each control takes its value from the filter or sort handed in and reports a change
 * through onNarrow or onSort, so a choice shows only once the parent has passed the new value
 * back. The department and section choices are derived from the entries themselves, and the
 * sections also from the chosen department.
 */
import { ArrowDownAZ, ArrowUpAZ } from 'lucide-react'
import { useMemo } from 'react'
import { iconBtnCls, inputCls } from '../../foundation/kit/theme'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { useLanguage } from '../../foundation/text/language'
import {
  type DirectoryEntry,
  type DirectoryFilter,
  directoryDepartments,
  directorySections,
  SORT_KEYS,
  type SortKey,
} from './directory'

/**
 * Each value is also the tail of a text key, so a status added here needs its own ss_dir_st_ text.
 */
const STATUSES = ['all', 'active', 'inactive'] as const

const selectCls = `${inputCls} w-auto! min-w-0 max-w-60 max-sm:max-w-none max-sm:grow max-sm:basis-36`

export interface DirectorySort {
  /**
   * The empty key stands for no chosen order. The direction button is then left out, but
   * descending keeps its value and applies again with the next key.
   */
  key: SortKey | ''
  descending: boolean
}

interface DirectoryFiltersProps {
  /**
   * Required, so that each select has a defined value and stays controlled.
   */
  filter: Required<DirectoryFilter>
  /**
   * Gets only the fields that change. Picking a department sends section '' along, since a section
   * of the former department would otherwise go on filtering unseen.
   */
  onNarrow: (changes: DirectoryFilter) => void
  /**
   * The entries before filtering: from a narrowed list the other departments would vanish as soon
   * as one was picked.
   */
  entries: DirectoryEntry[]
  /** Whoever keeps the directory also finds those who left. */
  byStatus: boolean
  sort: DirectorySort
  onSort: (sort: DirectorySort) => void
}

export function DirectoryFilters({ filter, onNarrow, entries, byStatus, sort, onSort }: DirectoryFiltersProps) {
  const { t } = useLanguage()
  const departments = useMemo(() => directoryDepartments(entries), [entries])
  const sections = useMemo(() => directorySections(entries, filter.department), [entries, filter.department])
  // Icon and title tell the order in force, not the one a click leads to.
  const SortMark = sort.descending ? ArrowUpAZ : ArrowDownAZ
  return (
    <>
      <SearchBox
        testId="dir-full-search"
        value={filter.query}
        onChange={query => onNarrow({ query })}
        placeholder={t('ss_dir_search')}
      />
      <select
        data-testid="dir-full-dept"
        aria-label={t('ss_f_department')}
        value={filter.department}
        onChange={({ target }) => onNarrow({ department: target.value, section: '' })}
        className={selectCls}
      >
        <option value="">{t('ss_dir_all_depts')}</option>
        {departments.map(name => (
          <option key={name}>{name}</option>
        ))}
      </select>
      {sections.length > 0 && (
        <select
          data-testid="dir-full-section"
          aria-label={t('ss_f_section')}
          value={filter.section}
          onChange={({ target }) => onNarrow({ section: target.value })}
          className={selectCls}
        >
          <option value="">{t('ss_dir_all_sections')}</option>
          {sections.map(name => (
            <option key={name}>{name}</option>
          ))}
        </select>
      )}
      {byStatus && (
        <select
          data-testid="dir-full-status"
          aria-label={t('ss_dir_status')}
          value={filter.status}
          onChange={({ target }) => onNarrow({ status: STATUSES.find(status => status === target.value) })}
          className={selectCls}
        >
          {STATUSES.map(status => (
            <option key={status} value={status}>
              {t('ss_dir_status')}: {t(`ss_dir_st_${status}`)}
            </option>
          ))}
        </select>
      )}
      <span className="flex min-w-0 items-center max-sm:grow max-sm:basis-36">
        <select
          data-testid="dir-sort"
          aria-label={t('ss_dir_sort')}
          value={sort.key}
          onChange={({ target }) => onSort({ ...sort, key: SORT_KEYS.find(key => key === target.value) ?? '' })}
          className={selectCls}
        >
          <option value="">{t('ss_dir_sort')}…</option>
          {SORT_KEYS.map(key => (
            <option key={key} value={key}>
              {t(`ss_dir_sort_${key}`)}
            </option>
          ))}
        </select>
        {sort.key && (
          <button
            type="button"
            data-testid="dir-sort-dir"
            title={t(sort.descending ? 'ss_dir_sort_desc' : 'ss_dir_sort_asc')}
            aria-label={t(sort.descending ? 'ss_dir_sort_desc' : 'ss_dir_sort_asc')}
            onClick={() => onSort({ ...sort, descending: !sort.descending })}
            className={iconBtnCls}
          >
            <SortMark aria-hidden className="size-4" />
          </button>
        )}
      </span>
    </>
  )
}
