/*
 * Turns a chosen .xlsx or .csv file into a plan of directory changes, shows it, and writes it only
 * once the user confirms. Choosing a file parses it into state, the plan is derived from those
 * rows together with the employees and the scope, and saving sends the applicable items in pieces
 * to the import_directory database function. Rows turned down there are listed with their number
 * and reason. While a save runs, the file input and the dialog's own buttons are disabled, so one
 * plan can't be confirmed twice.
 */
import { FileUp, LoaderCircle } from 'lucide-react'
import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { inPieces } from '../../foundation/backend/inPieces'
import type { Employee } from '../../foundation/backend/schema'
import { CheckField } from '../../foundation/forms/CheckField'
import { formText } from '../../foundation/forms/formTexts'
import { failureReason } from '../../foundation/forms/saveMessages'
import { useDirtyForm } from '../../foundation/forms/unsavedGuard'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast } from '../../foundation/kit/notices/toasts'
import { ProgressLine } from '../../foundation/kit/ProgressLine'
import { dialogBarCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { readFirstSheet } from '../../foundation/sheets/readFirstSheet'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { type DirectoryScope, type ImportItem, planDirectoryImport } from './directoryImport'
import { parseDirectorySheet, type SheetRow } from './directorySheet'
import { PlannedRows } from './PlannedRows'
import { directoryText } from './texts'

/**
 * Exactly 2,097,152 bytes still pass, because the test asks for more than this.
 */
const MAX_BYTES = 2 * 1024 * 1024
/**
 * Counts parsed people, so 2000 pass and 2001 give 'rows'.
 */
const MAX_ROWS = 2000
const ROWS_AT_ONCE = 100

/**
 * Each value is the tail of an ss_imp_err_ text key. Being strings, the faults can be told from an
 * array of rows by typeof alone.
 */
type FileFault = 'type' | 'size' | 'headers' | 'rows' | 'empty' | 'read'

/** The people of a file, or why there are none. */
async function readFile(file: File): Promise<SheetRow[] | FileFault> {
  // Name and size are tested first because they cost no reading. The ending counts in either case,
  // so People.XLSX passes; the accept attribute of the input is only a hint that a user can get
  // round.
  if (!/\.(xlsx|csv)$/i.test(file.name)) return 'type'
  if (file.size > MAX_BYTES) return 'size'
  // A failed read becomes null and so a 'read' fault. If it rejected instead, choose would stop
  // before it clears reading, and the input would stay disabled.
  const sheet = await readFirstSheet(file, { asText: true }).catch(() => null)
  if (!sheet) return 'read'
  const rows = parseDirectorySheet(sheet)
  // Only a missing result means unusable headers. An empty array is truthy, passes here and ends
  // as 'empty' below.
  if (!rows) return 'headers'
  if (rows.length > MAX_ROWS) return 'rows'
  return rows.length > 0 ? rows : 'empty'
}

/**
 * Pairs an item kind, the key into counts, with the label of its tile. The order is that of the
 * tiles after the total.
 */
const COUNTS = [
  ['new', 'ss_imp_new'],
  ['updated', 'ss_imp_updated'],
  ['unchanged', 'ss_imp_unchanged'],
  ['duplicate', 'ss_imp_duplicates'],
  ['error', 'ss_imp_errors'],
] as const

interface DirectoryImportDialogProps {
  employees: Employee[]
  scope: DirectoryScope
  /**
   * Decides whether the consent box can appear. Nothing else sets creates, so without the box new
   * people are never written.
   */
  mayCreate: boolean
  /**
   * Called after each save that ran, also one that broke off or had refused rows, so it doesn't
   * mean that everything was stored.
   */
  onSaved: () => void
  onClose: () => void
}

/** Takes the directory from a spreadsheet. What that will change stands there before anything is saved. */
export function DirectoryImportDialog(props: DirectoryImportDialogProps) {
  const { employees, scope, mayCreate, onSaved, onClose } = props
  const { t, lang } = useLanguage()
  const [file, setFile] = useState<{ name: string; rows: SheetRow[] } | null>(null)
  const [fault, setFault] = useState<FileFault | null>(null)
  const [reading, setReading] = useState(false)
  const [creates, setCreates] = useState(false)
  // Null while no save runs; the disabled controls and the guard below go by that.
  const [progress, setProgress] = useState<{ done: number; total: number } | null>(null)
  const [refused, setRefused] = useState<{ rowNo: number; name: string; why: string }[]>([])
  useDirtyForm(progress !== null, formText(lang, 'saving'))

  // Depends on employees too, so once the directory is reloaded after a save the same rows are
  // compared afresh without reading the file again.
  const plan = useMemo(() => {
    // Both filters keep the order of the file within their group: if only the third of three items
    // is registered, they show as third, first, second.
    const items = file ? planDirectoryImport(file.rows, employees, scope) : []
    // What has to be compared stands in sight.
    return [...items.filter(({ registered }) => registered), ...items.filter(({ registered }) => !registered)]
  }, [file, employees, scope])
  const otherNames = plan.filter(({ registered }) => registered).length
  // A kind that doesn't occur has no entry, which is why the tiles fall back to 0 and has('new')
  // can decide on the consent box.
  const counts = useMemo(() => {
    const found = new Map<string, number>()
    for (const { kind } of plan) found.set(kind, (found.get(kind) ?? 0) + 1)
    return found
  }, [plan])
  // Unchanged, duplicate and faulty rows are never sent. With 5 updated and 3 new people the
  // button says 5, and 8 once creating is allowed.
  const applied = plan.filter(({ kind }) => kind === 'updated' || (kind === 'new' && creates))

  // The former plan goes before the wait, so it can't be confirmed while another file is being
  // read. A cancelled file picker brings no file and leaves all as it was.
  async function choose(chosen: File | undefined) {
    if (!chosen) return
    setFault(null)
    setFile(null)
    setRefused([])
    setReading(true)
    const rows = await readFile(chosen)
    setReading(false)
    if (typeof rows === 'string') setFault(rows)
    else setFile({ name: chosen.name, rows })
  }

  async function save() {
    // Failed rows come back with just an id, and this map leads from there to the row number and
    // name of the file.
    const sent = new Map<string, ImportItem>()
    // A kind that is neither updated nor new yields false, which becomes an empty array and drops
    // out of the writes.
    const writes = applied.flatMap(item => {
      const row =
        item.kind === 'updated' ? { id: item.id, ...item.patch } : item.kind === 'new' && { id: uid(), ...item.create }
      if (row) sent.set(row.id, item)
      return row || []
    })
    const total = writes.length
    setRefused([])
    setProgress({ done: 0, total })
    const { answers, rest, error } = await inPieces(writes, p_rows => supabase.rpc('import_directory', { p_rows }), {
      size: ROWS_AT_ONCE,
      onDone: done => setProgress({ done, total }),
    })
    // Unlocks the controls before the results are shown, as the dialog may stay open.
    setProgress(null)
    onSaved()
    const saved = answers.reduce((sum, answer) => sum + answer.saved, 0)
    const faults = answers.flatMap(answer => answer.failed)
    // Unsent and refused rows count together: 197 saved, 3 refused and 50 left in rest are told as
    // 197 and 53.
    const failed = rest.length + faults.length
    // Lists refused rows only. Those in rest have no reason of their own; the message at the end
    // gives the common one.
    setRefused(
      faults.map(fault => {
        const { rowNo = 0, name = '' } = sent.get(fault.id) ?? {}
        return { rowNo, name, why: failureReason(fault, lang) }
      }),
    )
    const told = `${t('ss_imp_done')}: ${saved}${failed ? ` · ${t('ss_imp_failed')}: ${failed}` : ''}`
    // Closes only when every row was saved. With refused rows the dialog stays, or their list
    // would be gone before anyone read it.
    if (!error) {
      showToast(told, failed ? 'info' : 'success')
      return failed ? undefined : onClose()
    }
    // What is left can be sent again: what was saved shows as unchanged by then.
    showToast(`${fillTemplate(directoryText(lang, 'unsent'), { why: failureReason(error, lang) })} ${told}`)
  }

  return (
    <Modal open size="drawer" title={t('ss_dir_import')} onClose={onClose}>
      <label className={`${secondaryBtnCls} has-focus-visible:outline-2`}>
        {reading ? (
          <LoaderCircle aria-hidden className="size-4 animate-spin" />
        ) : (
          <FileUp aria-hidden className="size-4" />
        )}
        {file ? <bdi>{file.name}</bdi> : t('ss_imp_choose')}
        <input
          type="file"
          data-testid="dir-imp-file"
          accept=".xlsx,.csv"
          disabled={progress !== null || reading}
          onChange={({ target }) => {
            // The file has to be taken out before the value is cleared, since clearing empties the
            // selection. Without clearing, choosing the same file again after correcting it would
            // raise no change event.
            const [chosen] = target.files ?? []
            target.value = ''
            choose(chosen)
          }}
          className="sr-only"
        />
      </label>
      {fault && (
        <Notice tone="risk" role="alert" testId="dir-imp-error" className="mt-3">
          {t(`ss_imp_err_${fault}`)}
        </Notice>
      )}
      {file && (
        <>
          <dl className="mt-4 grid grid-cols-3 gap-2 text-center text-sm lg:grid-cols-6">
            {[['total', 'ss_imp_total'] as const, ...COUNTS].map(([kind, label]) => (
              <div key={kind} className="rounded-lg bg-slate-50 px-2 py-2">
                <dt className="text-slate-600 text-xs">{t(label)}</dt>
                <dd data-testid={`dir-imp-${kind}`} className="font-semibold text-lg text-slate-900">
                  {kind === 'total' ? plan.length : (counts.get(kind) ?? 0)}
                </dd>
              </div>
            ))}
          </dl>
          {mayCreate && counts.has('new') && (
            <CheckField
              testId="dir-imp-create"
              label={t('ss_imp_allow_create')}
              checked={creates}
              onChange={setCreates}
              className="mt-2"
            />
          )}
          {refused.length > 0 && (
            <Notice
              tone="risk"
              role="alert"
              testId="dir-imp-refused"
              title={directoryText(lang, 'refused')}
              className="mt-3"
            >
              <ul className="max-h-40 overflow-y-auto">
                {refused.map(({ rowNo, name, why }) => (
                  <li key={rowNo}>
                    <bdi dir="ltr">#{rowNo}</bdi> <bdi>{name}</bdi>: {why}
                  </li>
                ))}
              </ul>
            </Notice>
          )}
          {otherNames > 0 && (
            <Notice tone="warn" testId="dir-imp-names" className="mt-3">
              {fillTemplate(directoryText(lang, 'other_names'), { n: otherNames })}
            </Notice>
          )}
          {!scope.all && (
            <p className="mt-2 text-slate-600 text-sm">
              {t('ss_imp_scope')}: <strong>{scope.department}</strong>
            </p>
          )}
          <PlannedRows plan={plan} creates={creates} />
          <div className={`${dialogBarCls} flex-wrap`}>
            <button
              type="button"
              data-testid="dir-imp-confirm"
              disabled={applied.length === 0 || progress !== null}
              onClick={save}
              className={primaryBtnCls}
            >
              {t('ss_imp_confirm')} ({applied.length})
            </button>
            <button type="button" disabled={progress !== null} onClick={onClose} className={secondaryBtnCls}>
              {t('cancel')}
            </button>
            <button
              type="button"
              data-testid="dir-imp-change"
              disabled={progress !== null}
              onClick={() => setFile(null)}
              className={secondaryBtnCls}
            >
              {t('ss_imp_change')}
            </button>
            {progress && (
              <ProgressLine
                {...progress}
                testId="dir-imp-progress"
                text={fillTemplate(directoryText(lang, 'progress'), progress)}
              />
            )}
          </div>
        </>
      )}
    </Modal>
  )
}
