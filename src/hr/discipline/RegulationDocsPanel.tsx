/*
 * Keeps the versions of the work regulation: uploading one, putting one in force and noting which
 * employees have read it. The panel sorts the versions and draws one card for each, with a reading
 * count taken from the acknowledgement rows. Two dialogs hang off it, one with the form for a new
 * version and one with the employees and their reading dates. A new version is stored inactive, so
 * uploading and activating are two separate steps. The two tables are passed in from outside, and
 * the dialogs write through the same sources that the cards read.
 */
import { Upload } from 'lucide-react'
import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { Employee, RegulationDoc } from '../../foundation/backend/schema'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { listState, type TableSource } from '../../foundation/backend/useTenantTable'
import { openSharedFile } from '../../foundation/files/openSharedFile'
import {
  checkSharedFile,
  removeSharedFiles,
  type SharedFileRef,
  uploadSharedFile,
} from '../../foundation/files/sharedFiles'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { FileInput } from '../../foundation/forms/FileInput'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { StepButton } from '../../foundation/forms/StepButton'
import { failureReason } from '../../foundation/forms/saveMessages'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { EmptyCard } from '../../foundation/kit/notices/EmptyState'
import { showToast } from '../../foundation/kit/notices/toasts'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { cardCls, compactBtnCls, inputCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { ListPage } from '../../foundation/lists/ListPage'
import { useGrowing } from '../../foundation/lists/pages/useGrowing'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt } from '../../foundation/text/numbers'
import { newestFirst } from '../../foundation/text/order'
import { disciplineText } from './texts'

interface RegulationDocsPanelProps {
  docs: TableSource<'hr_regulation_docs'>
  acks: TableSource<'hr_regulation_acks'>
  employees: readonly Employee[]
  today: string
  actor: string
  canEdit: boolean
}

/**
 * The day a version is sorted by. One without a start date, whether null or empty, takes the day
 * it was created, so it still finds a place in the order.
 */
const dayOf = ({ effective_from, created_at }: RegulationDoc) => effective_from || created_at

/** The versions of the company's own work regulation, and who has read them. */
export function RegulationDocsPanel({ docs, acks, employees, today, actor, canEdit }: RegulationDocsPanelProps) {
  const { lang, t } = useLanguage()
  const [uploading, setUploading] = useState(false)
  // Holds the version whose readers are shown, and being set is also what opens the dialog.
  const [readers, setReaders] = useState<RegulationDoc>()
  // One flag for the whole list, because activating a version changes the others too: no card's
  // buttons work until it is done.
  const [busy, setBusy] = useState(false)
  // Only an explicit false leaves an employee out; a missing value counts as active. This list is
  // both the total in the reading count and the people listed in the readers dialog.
  const active = useMemo(() => employees.filter(employee => employee.active !== false), [employees])
  // toSorted returns a new array. Sorting in place would reorder the rows that belong to the table
  // source.
  const versions = useMemo(() => docs.rows.toSorted((a, b) => newestFirst(dayOf(a), dayOf(b))), [docs.rows])
  const { loading, onRetry } = listState(docs)

  // Puts one version in force. The buttons stay disabled until the server has answered.
  async function activate({ id }: RegulationDoc) {
    setBusy(true)
    // The server takes the one before out of force.
    if (await docs.updateRow(id, { active: true })) {
      // The update names one row, but the server changes the earlier one as well, so the local
      // rows are brought in line here. If version 1 was in force and 2 is activated, 1 turns false
      // and 2 true in one pass; without this, two cards could carry the badge. A failed update
      // leaves the rows untouched.
      docs.setRows(rows => rows.map(row => ({ ...row, active: row.id === id })))
    }
    setBusy(false)
  }

  // An empty list has two meanings, still loading or truly without versions, and the card's text
  // tells them apart.
  return (
    <div data-testid="disc-regulation">
      <ListPage
        id="disc-regulation"
        onRetry={onRetry}
        actions={
          canEdit && (
            <button type="button" data-testid="rg-new" onClick={() => setUploading(true)} className={primaryBtnCls}>
              <Upload aria-hidden className="size-4" />
              {disciplineText(lang, 'rg_upload')}
            </button>
          )
        }
      >
        {versions.length === 0 && (
          <EmptyCard testId="rg-empty" text={loading ? t('ss_loading') : disciplineText(lang, 'rg_empty')} />
        )}
        <ul className="grid gap-2">
          {versions.map(doc => {
            // Counts the acknowledgement rows of this version. With 3 of them and 12 active
            // employees, the card shows 3 over 12.
            const read = acks.rows.filter(({ doc_id }) => doc_id === doc.id).length
            // Gives a card's buttons the same look and the shared `busy` lock; the name and the
            // version's id make the test id.
            const button = (name: string, text: string, run: () => unknown) => (
              <StepButton
                testId={`rg-${name}-${doc.id}`}
                disabled={busy}
                onStep={run}
                look={`${secondaryBtnCls} ${compactBtnCls}`}
              >
                {text}
              </StepButton>
            )
            // Which buttons appear depends on the version: viewing needs a stored file, and
            // activating needs an editor and a version that is not already in force. The list of
            // readers can be opened by anyone who sees the panel, since the editing right is
            // checked again inside it.
            return (
              <AboutRecord key={doc.id}>
                <li
                  data-testid={`rg-${doc.id}`}
                  className={`${cardCls} flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3 text-sm`}
                >
                  <div className="me-auto min-w-0">
                    <p className="flex flex-wrap items-center gap-2 text-slate-700">
                      <bdi className="font-semibold text-slate-900">
                        <RecordName>{doc.title}</RecordName>
                      </bdi>
                      <span>
                        <bdi>v{doc.version}</bdi>
                        {doc.effective_from && ` · ${ltr(doc.effective_from)}`}
                      </span>
                      {doc.active && <Badge tone="good" text={disciplineText(lang, 'rg_in_force')} />}
                    </p>
                    <p className="text-slate-600 text-xs leading-5">
                      <bdi>{doc.file_name || disciplineText(lang, 'rg_no_file')}</bdi> ·{' '}
                      {disciplineText(lang, 'rg_read_by')}{' '}
                      <bdi dir="ltr">
                        {formatInt(read)}/{formatInt(active.length)}
                      </bdi>
                    </p>
                  </div>
                  <span className="flex flex-wrap gap-1.5">
                    {doc.file_path &&
                      button('view', disciplineText(lang, 'rg_view'), () =>
                        openSharedFile(doc.file_path, disciplineText(lang, 'rg_unopened')),
                      )}
                    {button('acks', disciplineText(lang, 'rg_acks'), () => setReaders(doc))}
                    {canEdit &&
                      !doc.active &&
                      button('activate', disciplineText(lang, 'rg_activate'), () => activate(doc))}
                  </span>
                </li>
              </AboutRecord>
            )
          })}
        </ul>
      </ListPage>
      <Modal open={uploading} title={disciplineText(lang, 'rg_upload')} onClose={() => setUploading(false)}>
        <VersionForm docs={docs} today={today} actor={actor} />
      </Modal>
      <Modal
        open={Boolean(readers)}
        title={disciplineText(lang, 'rg_acks_title')}
        onClose={() => setReaders(undefined)}
      >
        {readers && <Readers doc={readers} acks={acks} employees={active} today={today} canEdit={canEdit} />}
      </Modal>
    </div>
  )
}

/**
 * The form for a new version. Its fields are state of this component, and the file is merely held
 * in the browser until saving.
 */
function VersionForm({ docs, today, actor }: Pick<RegulationDocsPanelProps, 'docs' | 'today' | 'actor'>) {
  const { lang } = useLanguage()
  const [title, setTitle] = useState('')
  const [version, setVersion] = useState('')
  // Starts at today but may be cleared, in which case the row is saved with null and the version
  // is sorted by its creation day.
  const [from, setFrom] = useState(today)
  const [file, setFile] = useState<File>()

  // The file goes up first and the row second, because the row needs the path that the upload
  // returns. The steps cannot be swapped without a further update of the row.
  async function save() {
    // Read once, so that the upload and a possible removal afterwards concern the same tenant even
    // if the context changes in between.
    const tenantId = tenantContext.get().id
    // Stays undefined when no file was chosen, as a version may be recorded without one.
    let stored: SharedFileRef | undefined
    if (file) {
      try {
        // The id is the current time in milliseconds, so uploads made at different moments get
        // different ids.
        stored = await uploadSharedFile(supabase, { tenantId, area: 'hr-regulations', file, id: String(Date.now()) })
      } catch (error) {
        // A failed upload is reported here, together with its reason, and ends the save before the
        // insert. Otherwise a version would be listed without the file the user had chosen for it.
        showToast(disciplineText(lang, 'rg_failed') + failureReason(error))
        return null
      }
    }
    // Saved as not in force, so the version in force stays so until someone activates this one.
    // Spreading an undefined `stored` adds nothing, so without a file the four file columns are
    // left out of the insert.
    const saved = await docs.insertRow({
      title: title.trim(),
      version: version.trim(),
      effective_from: from || null,
      notes: null,
      active: false,
      created_by: actor || null,
      ...(stored && { file_path: stored.path, file_name: stored.name, mime: stored.mime, size_bytes: stored.size }),
    })
    // Undoes the upload when the row could not be saved, since no row would then point to the
    // file. The result of the insert is what the form gets back, whether or not anything was
    // removed.
    if (!saved && stored) await removeSharedFiles(supabase, tenantId, [stored.path])
    return saved
  }

  return (
    <Form
      id="rg"
      recordName={title}
      saveLabel={disciplineText(lang, 'rg_save')}
      check={() => {
        // The browser's `required` accepts a title made of spaces, so the trimmed values are
        // tested here as well.
        if (!title.trim() || !version.trim()) return disciplineText(lang, 'rg_incomplete')
        // Null means nothing to object to. It covers both no file and a file that passes
        // checkSharedFile; a file that fails it is refused before any upload starts.
        return !file || checkSharedFile(file).ok ? null : disciplineText(lang, 'rg_refused')
      }}
      onSave={save}
    >
      <FieldLabel label={disciplineText(lang, 'rg_title')}>
        <input
          data-testid="rg-title"
          required
          value={title}
          onChange={({ target }) => setTitle(target.value)}
          className={inputCls}
        />
      </FieldLabel>
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={disciplineText(lang, 'rg_version')}>
          <input
            data-testid="rg-version"
            dir="ltr"
            required
            value={version}
            onChange={({ target }) => setVersion(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={disciplineText(lang, 'rg_from')}>
          <DateInput data-testid="rg-from" value={from} onChange={({ target }) => setFrom(target.value)} />
        </FieldLabel>
      </div>
      <FieldLabel label={disciplineText(lang, 'rg_file')} hint={disciplineText(lang, 'rg_hint')}>
        <FileInput data-testid="rg-file" accept=".pdf,.doc,.docx,.png,.jpg,.jpeg" onFile={setFile} />
      </FieldLabel>
    </Form>
  )
}

interface ReadersProps extends Pick<RegulationDocsPanelProps, 'acks' | 'employees' | 'today' | 'canEdit'> {
  doc: RegulationDoc
}

/**
 * Lists the active employees for one version, with the reading date for those who have read it and
 * a button for the rest.
 */
function Readers({ doc, acks, employees, today, canEdit }: ReadersProps) {
  const { lang } = useLanguage()
  // Draws 100 employees at first, and more as the block at the end comes into view.
  const [shown, showMoreWhenSeen] = useGrowing(100)
  const [busy, setBusy] = useState(false)
  // Pairs employee with reading date for this version, so a row finds its date without searching
  // the table. The flatMap drops the rows of other versions and builds the pairs in one pass.
  // Should an employee have two rows, the later one in the table wins.
  const readOn = useMemo(
    () => new Map(acks.rows.flatMap(ack => (ack.doc_id === doc.id ? [[ack.employee_id, ack.ack_on] as const] : []))),
    [acks.rows, doc.id],
  )

  // Records the reading under today's date. The row changes from button to tick when the new entry
  // shows up in `acks.rows`, as that is what `readOn` is built from.
  async function acknowledge(employee_id: string) {
    setBusy(true)
    await acks.insertRow({ doc_id: doc.id, employee_id, ack_on: today })
    setBusy(false)
  }

  // Having an entry decides between tick and button, not the date itself, so an entry with an
  // empty date still counts as read. Without the editing right the button is shown but disabled,
  // which leaves it visible who has not read the version yet.
  return (
    <ul className="divide-y divide-slate-100">
      {employees.slice(0, shown).map(({ id, name }) => (
        <li key={id} className="flex min-h-10 items-center justify-between gap-3 py-1 text-sm">
          <bdi className="min-w-0">{name}</bdi>
          {readOn.has(id) ? (
            <bdi dir="ltr" className="whitespace-nowrap text-emerald-800">
              ✓ {readOn.get(id)}
            </bdi>
          ) : (
            <StepButton
              testId={`ack-${id}`}
              disabled={!canEdit || busy}
              onStep={() => acknowledge(id)}
              look={`${secondaryBtnCls} ${compactBtnCls}`}
            >
              {disciplineText(lang, 'rg_ack')}
            </StepButton>
          )}
        </li>
      ))}
      {employees.length > shown && <li ref={showMoreWhenSeen} className="h-24" />}
    </ul>
  )
}
