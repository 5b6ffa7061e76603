/*
 * Shows the directory in a drawer, as a growing list or a department tree, and opens the dialogs
 * to view, add, edit or import people. Rows of the shared employees table become entries, which
 * are filtered and sorted into one result that feeds both views, the count and the export. The
 * scopes of the signed-in user decide which actions appear and which departments they reach. The
 * dialogs save through the table or ask it to refresh, and never alter the entries held here.
 */
import { Download, FileDown, FileUp, Plus } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { CardSkeleton, HubEmptyState } from '../../foundation/collaboration/cards'
import { directoryEditScope } from '../../foundation/collaboration/hubContent'
import { useSignedIn } from '../../foundation/collaboration/useSignedIn'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { showToast } from '../../foundation/kit/notices/toasts'
import { Segments } from '../../foundation/kit/Segments'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useMedia } from '../../foundation/kit/useMedia'
import { ReportToolbar } from '../../foundation/lists/report/ReportToolbar'
import { downloadXlsx } from '../../foundation/sheets/excel'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { DepartmentTree } from './DepartmentTree'
import { DirectoryEntryForm } from './DirectoryEntryForm'
import { DirectoryFilters, type DirectorySort } from './DirectoryFilters'
import { DirectoryImportDialog } from './DirectoryImportDialog'
import {
  type DirectoryEntry,
  type DirectoryFilter,
  directoryEntries,
  filterDirectory,
  sortDirectory,
} from './directory'
import { directoryExportSheet, directoryTemplateSheets, TEMPLATE_NAME } from './directorySheet'
import { PersonCard, PersonDetail } from './PersonCard'
import { directoryText } from './texts'

const AT_ONCE = 24
/**
 * The neutral filter, with a value for each field. Who doesn't manage the directory gets no status
 * select, so the status stays 'all' for them.
 */
const ALL: Required<DirectoryFilter> = { query: '', department: '', section: '', status: 'all' }

/** Everybody of the company; whoever keeps the directory does it here. */
export function DirectoryScreen({ onClose }: { onClose: () => void }) {
  const { lang, t } = useLanguage()
  const me = useSignedIn()
  // Until known is set, the count is left out and import and export are disabled, because they
  // would work on an incomplete table. Neither known nor loading is taken as a failed load and
  // offers a retry.
  const { rows, early, known, loading, insertRow, updateRow, refresh } = useSharedTable('employees')
  // Early rows win as long as there are some, so the first cards can stand before the whole table
  // is there.
  const employees = early.length > 0 ? early : rows
  const [filter, setFilter] = useState(ALL)
  const [sort, setSort] = useState<DirectorySort>({ key: '', descending: false })
  const [mode, setMode] = useState<'list' | 'tree'>('list')
  // Limits the list only; the tree gets all that is listed. With 60 people the list shows 24, then
  // 48, then 60, and the button announces 36 and then 12 more.
  const [count, setCount] = useState(AT_ONCE)
  // Holds the entry itself, not its id, so an open detail keeps showing what it was opened with
  // even when the table changes.
  const [viewed, setViewed] = useState<DirectoryEntry | null>(null)
  // Null is closed, 'new' an empty form, an entry the form for that person. It also picks the
  // scope and the way to save: a new record gets its active, has_login and directory_updated
  // fields here, an edited one is passed on as the form gives it.
  const [edited, setEdited] = useState<DirectoryEntry | 'new' | null>(null)
  const [importing, setImporting] = useState(false)

  // A scope is falsy where the action isn't allowed. Otherwise it covers everybody by its all
  // flag, or a single department.
  const scopes = useMemo(
    () => ({
      create: directoryEditScope(me, 'create'),
      edit: directoryEditScope(me, 'edit'),
      import: directoryEditScope(me, 'import'),
      export: directoryEditScope(me, 'export'),
    }),
    [me],
  )
  // One right is enough, even export alone, to get the status filter and the entries meant for
  // managers.
  const isManaging = Object.values(scopes).some(Boolean)

  const entries = useMemo(() => directoryEntries(employees, isManaging), [employees, isManaging])
  // The controls follow the filter at once while the list catches up in a less urgent render, so
  // typing stays smooth with many people. Count and export go by this later value too.
  const applied = useDeferredValue(filter)
  const listed = useMemo(
    () => sortDirectory(filterDirectory(entries, applied), sort.key, sort.descending),
    [entries, applied, sort],
  )

  // Merges into the current filter, so a new query leaves the department as it is. The list starts
  // again at 24, or a long result would keep the length reached before.
  function narrow(changes: DirectoryFilter) {
    setFilter(current => ({ ...current, ...changes }))
    setCount(AT_ONCE)
  }

  // Exports what the filters leave, in the order shown and not just the cards on screen, cut down
  // to the export scope. With 40 people listed, 12 of them in the user's only department, the file
  // has 12.
  async function exportListed() {
    const own = listed.filter(({ department }) => scopes.export?.all || department === scopes.export?.department)
    await downloadXlsx([directoryExportSheet(own)], `NAVO-ERP-Internal-Directory-${todayISO()}.xlsx`)
    showToast(`${t('ss_dir_exported')}: ${own.length}`, 'success')
  }

  // Serves both views, the tree with the compact form. The right to edit is tested per person;
  // without it no callback is passed and the card has no edit button.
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
  const manageCls = `${secondaryBtnCls} ${compactBtnCls}`
  // Built once and placed in one of two spots depending on phone, so the buttons and their test
  // ids never stand there twice.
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
          <button
            type="button"
            data-testid="dir-import"
            disabled={!known}
            onClick={() => setImporting(true)}
            className={manageCls}
          >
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
        <button type="button" data-testid="dir-export" disabled={!known} onClick={exportListed} className={manageCls}>
          <Download aria-hidden className="size-3.5" />
          {t('ss_dir_export')}
        </button>
      )}
    </>
  )
  // The body shows the first case that fits: a failed load, nothing to show yet or at all, the
  // tree, then the list. The tree waits for the complete table, while the list already shows early
  // cards with a skeleton below them.
  return (
    <Modal open size="drawer" title={t('ss_dir_title')} onClose={onClose}>
      <div data-testid="dir-full" className="min-h-96">
        <ReportToolbar
          output={null}
          controls={
            <>
              <DirectoryFilters
                filter={filter}
                onNarrow={narrow}
                entries={entries}
                byStatus={isManaging}
                sort={sort}
                onSort={setSort}
              />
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
            {known && fillCounts(directoryText(lang, 'people'), { n: listed.length })}
          </span>
          {!phone && managing}
        </div>

        {!known && !loading ? (
          <NotLoaded id="dir" onRetry={refresh} />
        ) : listed.length === 0 || (mode === 'tree' && !known) ? (
          <div className="h-72">
            {!known ? (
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
            {!known && <CardSkeleton />}
            {known && listed.length > count && (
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
          onSave={record =>
            edited === 'new'
              ? insertRow({
                  ...record,
                  active: true,
                  has_login: false,
                  directory_updated_by: me.name,
                  directory_updated_at: new Date().toISOString(),
                })
              : updateRow(edited.id, record)
          }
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
