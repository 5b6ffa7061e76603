import { ArrowDownAZ, ArrowUpAZ, ChevronDown, Download, FileDown, FileUp, Plus } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { CardSkeleton, HubEmptyState } from '../../foundation/collaboration/cards'
import { directoryEditScope } from '../../foundation/collaboration/hubContent'
import { useSignedIn } from '../../foundation/collaboration/useSignedIn'
import { Modal } from '../../foundation/kit/Modal'
import { Segments } from '../../foundation/kit/Segments'
import { compactBtnCls, iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { showToast } from '../../foundation/kit/toasts'
import { useMedia } from '../../foundation/kit/useMedia'
import { ReportToolbar } from '../../foundation/lists/ReportToolbar'
import { SearchBox } from '../../foundation/lists/SearchBox'
import { downloadXlsx } from '../../foundation/sheets/excel'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { DirectoryEntryForm } from './DirectoryEntryForm'
import { DirectoryImportDialog } from './DirectoryImportDialog'
import {
  type DirectoryEntry,
  type DirectoryFilter,
  directoryDepartments,
  directoryEntries,
  directorySections,
  directoryTree,
  filterDirectory,
  SORT_KEYS,
  type SortKey,
  sortDirectory,
} from './directory'
import { directoryExportSheet, directoryTemplateSheets, TEMPLATE_NAME } from './directorySheet'
import { PersonCard, PersonDetail } from './PersonCard'
import { directoryText } from './texts'

const AT_ONCE = 24
const ALL: Required<DirectoryFilter> = { query: '', department: '', section: '', status: 'all' }
const STATUSES = ['all', 'active', 'inactive'] as const

const selectCls = `${inputCls} w-auto! min-w-0 max-w-60 max-sm:max-w-none max-sm:grow max-sm:basis-36`

/** Everybody of the company; whoever keeps the directory does it here. */
export function DirectoryScreen({ onClose }: { onClose: () => void }) {
  const { lang, t } = useLanguage()
  const me = useSignedIn()
  const { rows: employees, loading, insertRow, updateRow, refresh } = useSharedTable('employees')
  const [filter, setFilter] = useState(ALL)
  const [sortKey, setSortKey] = useState<SortKey | ''>('')
  const [descending, setDescending] = useState(false)
  const [mode, setMode] = useState<'list' | 'tree'>('list')
  const [count, setCount] = useState(AT_ONCE)
  const [viewed, setViewed] = useState<DirectoryEntry | null>(null)
  const [edited, setEdited] = useState<DirectoryEntry | 'new' | null>(null)
  const [importing, setImporting] = useState(false)

  const scopes = useMemo(
    () => ({
      create: directoryEditScope(me, 'create'),
      edit: directoryEditScope(me, 'edit'),
      import: directoryEditScope(me, 'import'),
      export: directoryEditScope(me, 'export'),
    }),
    [me],
  )
  const isManaging = Object.values(scopes).some(Boolean)

  const entries = useMemo(() => directoryEntries(employees, isManaging), [employees, isManaging])
  const departments = useMemo(() => directoryDepartments(entries), [entries])
  const sections = useMemo(() => directorySections(entries, filter.department), [entries, filter.department])
  const applied = useDeferredValue(filter)
  const listed = useMemo(
    () => sortDirectory(filterDirectory(entries, applied), sortKey, descending),
    [entries, applied, sortKey, descending],
  )

  function narrow(changes: DirectoryFilter) {
    setFilter(current => ({ ...current, ...changes }))
    setCount(AT_ONCE)
  }

  async function exportListed() {
    const own = listed.filter(({ department }) => scopes.export?.all || department === scopes.export?.department)
    await downloadXlsx([directoryExportSheet(own)], `NAVO-ERP-Internal-Directory-${todayISO()}.xlsx`)
    showToast(`${t('ss_dir_exported')}: ${own.length}`, 'success')
  }

  const card = (entry: DirectoryEntry, compact = false) => {
    const mayEdit = scopes.edit && (scopes.edit.all || entry.department === scopes.edit.department)
    return (
      <PersonCard
        key={entry.id}
        entry={entry}
        compact={compact}
        onView={() => setViewed(entry)}
        onEdit={mayEdit ? () => setEdited(entry) : undefined}
      />
    )
  }

  // There the first contact comes before all that is done with the list.
  const phone = useMedia('(width < 40rem)', false)
  const SortMark = descending ? ArrowUpAZ : ArrowDownAZ
  const manageCls = `${secondaryBtnCls} ${compactBtnCls}`
  const managing = (
    <>
      {scopes.create && (
        <button type="button" data-testid="dir-add" onClick={() => setEdited('new')} className={manageCls}>
          <Plus aria-hidden className="size-3.5" />
          {t('ss_dir_add')}
        </button>
      )}
      {scopes.import && (
        <>
          <button type="button" data-testid="dir-import" onClick={() => setImporting(true)} className={manageCls}>
            <FileUp aria-hidden className="size-3.5" />
            {t('ss_dir_import')}
          </button>
          <button
            type="button"
            data-testid="dir-template"
            onClick={() => downloadXlsx(directoryTemplateSheets(), TEMPLATE_NAME)}
            className={manageCls}
          >
            <FileDown aria-hidden className="size-3.5" />
            {t('ss_dir_template')}
          </button>
        </>
      )}
      {scopes.export && (
        <button type="button" data-testid="dir-export" onClick={exportListed} className={manageCls}>
          <Download aria-hidden className="size-3.5" />
          {t('ss_dir_export')}
        </button>
      )}
    </>
  )
  return (
    <Modal open size="drawer" title={t('ss_dir_title')} onClose={onClose}>
      <div data-testid="dir-full" className="min-h-96">
        <ReportToolbar
          output={null}
          controls={
            <>
              <SearchBox
                testId="dir-full-search"
                value={filter.query}
                onChange={query => narrow({ query })}
                placeholder={t('ss_dir_search')}
              />
              <select
                data-testid="dir-full-dept"
                aria-label={t('ss_f_department')}
                value={filter.department}
                onChange={({ target }) => narrow({ department: target.value, section: '' })}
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
                  onChange={({ target }) => narrow({ section: target.value })}
                  className={selectCls}
                >
                  <option value="">{t('ss_dir_all_sections')}</option>
                  {sections.map(name => (
                    <option key={name}>{name}</option>
                  ))}
                </select>
              )}
              {isManaging && (
                <select
                  data-testid="dir-full-status"
                  aria-label={t('ss_dir_status')}
                  value={filter.status}
                  onChange={({ target }) => narrow({ status: STATUSES.find(status => status === target.value) })}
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
                  value={sortKey}
                  onChange={({ target }) => setSortKey(SORT_KEYS.find(key => key === target.value) ?? '')}
                  className={selectCls}
                >
                  <option value="">{t('ss_dir_sort')}…</option>
                  {SORT_KEYS.map(key => (
                    <option key={key} value={key}>
                      {t(`ss_dir_sort_${key}`)}
                    </option>
                  ))}
                </select>
                {sortKey && (
                  <button
                    type="button"
                    data-testid="dir-sort-dir"
                    title={t(descending ? 'ss_dir_sort_desc' : 'ss_dir_sort_asc')}
                    aria-label={t(descending ? 'ss_dir_sort_desc' : 'ss_dir_sort_asc')}
                    onClick={() => setDescending(!descending)}
                    className={iconBtnCls}
                  >
                    <SortMark aria-hidden className="size-4" />
                  </button>
                )}
              </span>
              {phone && managing}
            </>
          }
        />

        <div className="mt-3 flex flex-wrap items-center gap-2 border-slate-200 border-b pb-3">
          <Segments
            testId="dir-mode"
            label={t('ss_dir_view_mode')}
            selected={mode}
            onSelect={setMode}
            options={[
              { key: 'list', label: t('ss_dir_mode_list') },
              { key: 'tree', label: t('ss_dir_mode_tree') },
            ]}
          />
          <span data-testid="dir-count" className="me-auto text-slate-600 text-sm">
            {fillCounts(directoryText(lang, 'people'), { n: listed.length })}
          </span>
          {!phone && managing}
        </div>

        {listed.length === 0 ? (
          <div className="h-72">
            {loading ? (
              <CardSkeleton />
            ) : (
              <HubEmptyState text={t('ss_dir_none')} hint={t('ss_dir_none_hint')} art="directory/phone-directory" />
            )}
          </div>
        ) : mode === 'tree' ? (
          <DepartmentTree entries={listed}>{entry => card(entry, true)}</DepartmentTree>
        ) : (
          <>
            <div className="grid gap-x-8 lg:grid-cols-2">
              {listed.slice(0, count).map(entry => (
                <div key={entry.id} className="min-w-0 border-slate-100 border-b">
                  {card(entry)}
                </div>
              ))}
            </div>
            {listed.length > count && (
              <button
                type="button"
                data-testid="dir-more"
                onClick={() => setCount(count + AT_ONCE)}
                className={`${secondaryBtnCls} mx-auto mt-4 flex`}
              >
                {t('ss_dir_more')} ({listed.length - count})
              </button>
            )}
          </>
        )}
      </div>

      {viewed && <PersonDetail entry={viewed} onClose={() => setViewed(null)} />}
      {edited && (
        <DirectoryEntryForm
          entry={edited === 'new' ? null : edited}
          scope={edited === 'new' ? scopes.create : scopes.edit}
          entries={entries}
          onSave={record => {
            const signed = { ...record, directory_updated_by: me.name, directory_updated_at: new Date().toISOString() }
            return edited === 'new'
              ? insertRow({ ...signed, active: true, has_login: false })
              : updateRow(edited.id, signed)
          }}
          onClose={() => setEdited(null)}
        />
      )}
      {importing && scopes.import && (
        <DirectoryImportDialog
          employees={employees}
          scope={scopes.import}
          mayCreate={scopes.create !== null}
          onSaved={refresh}
          onClose={() => setImporting(false)}
        />
      )}
    </Modal>
  )
}

interface DepartmentTreeProps {
  entries: DirectoryEntry[]
  children: (entry: DirectoryEntry) => React.ReactNode
}

/** Only the people of open departments are drawn. */
function DepartmentTree({ entries, children }: DepartmentTreeProps) {
  const [open, setOpen] = useState<string[]>([])
  const tree = useMemo(() => directoryTree(entries), [entries])
  return (
    <div data-testid="dir-tree" className="divide-y divide-slate-200">
      {tree.map(({ department, count, sections }) => {
        const isOpen = open.includes(department)
        return (
          <div key={department}>
            <button
              type="button"
              data-testid={`dir-dept-${department}`}
              aria-expanded={isOpen}
              onClick={() => setOpen(isOpen ? open.filter(name => name !== department) : [...open, department])}
              className="flex w-full cursor-pointer items-center gap-2 py-2.5 text-start font-medium text-slate-900 text-sm hover:bg-slate-50"
            >
              <ChevronDown
                aria-hidden
                className={`size-4 text-slate-500 ${isOpen ? '' : '-rotate-90 rtl:rotate-90'}`}
              />
              <bdi className="min-w-0 break-words">{department}</bdi>
              <span className="text-slate-600 text-xs">{count}</span>
            </button>
            {isOpen &&
              sections.map(({ section, entries: members }) => (
                <div key={section} className="pb-2 ps-6">
                  <p className="text-slate-600 text-xs">{section}</p>
                  <div className="grid gap-x-8 lg:grid-cols-2">{members.map(children)}</div>
                </div>
              ))}
          </div>
        )
      })}
    </div>
  )
}
