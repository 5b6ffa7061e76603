/*
 * Shows one record in a dialog as names and values, and puts inputs in their place once editing is
 * switched on. RecordModal opens only with a record at hand and leaves the rest to RecordView,
 * which keeps the typed texts apart from the record. On submit these texts are checked, compared
 * with the record and reduced to the changed fields for onSave. The record is never written to
 * here, so new values show only when the caller passes them in.
 */
import { Eye, LoaderCircle, Pencil } from 'lucide-react'
import { type FormEvent, type HTMLInputTypeAttribute, type ReactNode, useState } from 'react'
import { useLanguage } from '../text/language'
import { num, textOf } from '../text/numbers'
import { AmountInput } from './AmountInput'
import { FieldLabel } from './FieldLabel'
import { Modal } from './Modal'
import { dialogBarCls, inputCls, primaryBtnCls, secondaryBtnCls } from './theme'

export interface RecordField<Row extends object> {
  key: keyof Row & string
  label: string
  /**
   * Decides more than the kind of input: "number" makes onSave get a number or null, any other
   * type gives it trimmed text.
   */
  type?: HTMLInputTypeAttribute | 'select'
  /** Of "select". */
  options?: { value: string; label: string }[]
  /** Takes the whole width. */
  full?: boolean
  /** False for what is only shown, also while the rest is edited. */
  editable?: boolean
  /**
   * Handed on to the control. The save function doesn't look at it, so a rule that must hold there
   * belongs in check.
   */
  required?: boolean
  /** How the value reads while it isn't edited. */
  format?(value: Row[keyof Row & string], record: Row): ReactNode
  /** Says what is wrong with an entry. */
  check?(entry: string): string | undefined
}

interface RecordModalProps<Row extends object> {
  open: boolean
  onClose: () => void
  title: string
  record: Row | null | undefined
  fields: RecordField<Row>[]
  /** Gets what was changed, numbers as numbers. False tells that it wasn't saved. */
  onSave?: (changes: Partial<Row>) => Promise<unknown>
  readOnly?: boolean
}

/** One record to read, and to edit in place. */
export function RecordModal<Row extends object>({ open, onClose, title, record, ...view }: RecordModalProps<Row>) {
  return (
    <Modal open={open && Boolean(record)} wide title={title} onClose={onClose}>
      {record && <RecordView record={record} {...view} />}
    </Modal>
  )
}

/**
 * Takes in every property of the record, not only those with a field. A key the record lacks has
 * no entry, which is why readers fall back to an empty text.
 */
const entriesOf = (record: object): Record<string, string> =>
  Object.fromEntries(Object.entries(record).map(([key, value]) => [key, textOf(value)]))

type RecordViewProps<Row extends object> = Pick<RecordModalProps<Row>, 'fields' | 'onSave' | 'readOnly'> & {
  record: Row
}

/**
 * Separate from the modal so that its state can start from a record that surely exists.
 */
function RecordView<Row extends object>({ record, fields, onSave, readOnly }: RecordViewProps<Row>) {
  const { t } = useLanguage()
  const [shown, setShown] = useState(record)
  const [entries, setEntries] = useState(() => entriesOf(record))
  // Switching the mode leaves the entries alone: what was typed is there again on return, while
  // the view in between shows the record's own values. Only reset drops them.
  const [editing, setEditing] = useState(false)
  const [saving, setSaving] = useState(false)

  // Serves the cancel button and a change of record alike, as it reads whichever record is passed
  // now.
  const reset = () => {
    setEntries(entriesOf(record))
    setEditing(false)
  }
  // Runs while rendering, so entries of the former record are never painted under the new one. The
  // comparison is by identity: a caller that builds a new object on each render would end the
  // editing and lose what was typed. Storing the record first keeps this from repeating without
  // end.
  if (record !== shown) {
    setShown(record)
    reset()
  }

  const isEdited = (field: RecordField<Row>) => editing && field.editable !== false
  // Fields that are only shown have no fault, so they can't block saving. The check gets the entry
  // as typed, before trimming.
  const faultOf = (field: RecordField<Row>) => (isEdited(field) ? field.check?.(entries[field.key] ?? '') : undefined)

  function changes(): Partial<Row> {
    const changed: Partial<Row> = {}
    for (const { key, type } of fields.filter(isEdited)) {
      const entry = entries[key] ?? ''
      // Both sides are compared as text, before trimming: " Ali " differs from a stored "Ali" and
      // is sent as "Ali", though only blanks were added.
      if (entry === textOf(record[key])) continue
      // A cleared number becomes null, which keeps it apart from an entered 0.
      const value = type === 'number' ? (entry === '' ? null : num(entry)) : entry.trim()
      Object.assign(changed, { [key]: value })
    }
    return changed
  }

  async function save(event: FormEvent) {
    event.preventDefault()
    // Stops a second submit while the first is under way, and any submit while a field has a
    // fault.
    if (saving || fields.some(faultOf)) return
    setSaving(true)
    try {
      // Only an exact false keeps the form in editing; undefined counts as saved, also when there
      // is no onSave. It is called even if nothing changed, then with an empty object.
      if ((await onSave?.(changes())) !== false) setEditing(false)
    } finally {
      // Also runs when onSave rejects: the buttons work again, and the form stays in editing with
      // its entries.
      setSaving(false)
    }
  }

  return (
    <form autoComplete="off" onSubmit={save}>
      {!readOnly && (
        <div className="mb-4 flex justify-end">
          <button
            type="button"
            data-testid="record-mode"
            aria-pressed={editing}
            disabled={saving}
            onClick={() => setEditing(!editing)}
            className={secondaryBtnCls}
          >
            {editing ? <Eye aria-hidden className="size-4" /> : <Pencil aria-hidden className="size-4" />}
            {t(editing ? 'viewing_mode' : 'switch_to_edit')}
          </button>
        </div>
      )}
      <div className="grid gap-x-6 sm:grid-cols-2">
        {fields.map(field => {
          const fault = faultOf(field)
          return (
            <div key={field.key} className={`min-w-0 ${field.full ? 'sm:col-span-full' : ''}`}>
              {isEdited(field) ? (
                <FieldLabel label={field.label}>
                  <RecordControl
                    field={field}
                    entry={entries[field.key] ?? ''}
                    isWrong={Boolean(fault)}
                    onEntry={entry => setEntries({ ...entries, [field.key]: entry })}
                  />
                  {fault && (
                    <span
                      role="alert"
                      data-testid={`record-${field.key}-err`}
                      className="mt-1 block text-sm text-rose-700"
                    >
                      {fault}
                    </span>
                  )}
                </FieldLabel>
              ) : (
                <dl className="mb-4">
                  <dt className="mb-1.5 text-sm font-medium text-slate-600">{field.label}</dt>
                  <dd data-testid={`record-${field.key}`} className="break-words py-2 text-sm text-slate-900">
                    <bdi>{shownText(field, record)}</bdi>
                  </dd>
                </dl>
              )}
            </div>
          )
        })}
      </div>
      {editing && (
        <div className={dialogBarCls}>
          <button type="submit" data-testid="record-save" disabled={saving} className={primaryBtnCls}>
            {saving && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
            {t('save')}
          </button>
          <button
            type="button"
            data-testid="record-cancel"
            disabled={saving}
            onClick={reset}
            className={secondaryBtnCls}
          >
            {t('cancel')}
          </button>
        </div>
      )}
    </form>
  )
}

function shownText<Row extends object>({ key, format }: RecordField<Row>, record: Row): ReactNode {
  const value = record[key]
  // A format replaces the fallback as well, so it must itself give something for an empty value.
  // Without one, empty text shows as a dash.
  return format ? format(value, record) : textOf(value) || '-'
}

interface RecordControlProps<Row extends object> {
  field: RecordField<Row>
  entry: string
  isWrong: boolean
  onEntry: (entry: string) => void
}

function RecordControl<Row extends object>({ field, entry, isWrong, onEntry }: RecordControlProps<Row>) {
  const { key, type = 'text', options = [], required } = field
  const common = {
    'data-testid': `record-f-${key}`,
    'aria-invalid': isWrong,
    required,
    value: entry,
  }
  // Leaves before the shared text props are built, as this input reports its text directly and not
  // through a change event.
  if (type === 'number') return <AmountInput {...common} onText={onEntry} />

  const text = {
    ...common,
    className: inputCls,
    // Typed by the one property it needs, so that the same handler fits both the input and the
    // select.
    onChange: ({ target }: { target: { value: string } }) => onEntry(target.value),
  }
  // Blanks alone are no entry.
  if (type !== 'select') return <input {...text} type={type} pattern={required ? '.*\\S.*' : undefined} />
  return (
    <select {...text}>
      {options.map(({ value, label }) => (
        <option key={value} value={value}>
          {label}
        </option>
      ))}
    </select>
  )
}
