/*
 * Shows one record in a dialog and lets its fields be edited in place. The values are turned into
 * texts once, the controls write to those texts, and on saving the ones that differ from the
 * record are turned back into values. The record itself is not touched: it stays what is read and
 * compared with until the caller passes another one. That, and leaving the form, drops the texts
 * and goes back to reading.
 */
import { Eye, Pencil } from 'lucide-react'
import { type HTMLInputTypeAttribute, type ReactNode, useContext, useState } from 'react'
import { DialogContext } from '../kit/dialogs/dialogs'
import { Modal } from '../kit/dialogs/Modal'
import { inputCls, secondaryBtnCls } from '../kit/theme'
import { useLanguage } from '../text/language'
import { num, textOf } from '../text/numbers'
import { AmountInput } from './AmountInput'
import { FieldLabel } from './FieldLabel'
import { Form } from './Form'
import { confirmDiscard } from './unsavedGuard'

export interface RecordField<Row extends object> {
  key: keyof Row & string
  label: string
  /**
   * With "number" the entry is saved as a number, or as null when it was emptied; anything else is
   * saved as trimmed text.
   */
  type?: HTMLInputTypeAttribute | 'select'
  /** Of "select". */
  options?: { value: string; label: string }[]
  /** Takes the whole width. */
  full?: boolean
  /** False for what is only shown, also while the rest is edited; it can hang on what was typed by then. */
  editable?: boolean | ((entries: Readonly<Record<string, string>>) => boolean)
  required?: boolean
  /** How the value reads while it isn't edited. */
  format?(value: Row[keyof Row & string], record: Row): ReactNode
  /** Says what is wrong with an entry. */
  check?(entry: string): string | undefined
  /** What follows from the value, also while it is typed. */
  hint?(entry: string): ReactNode
}

interface RecordModalProps<Row extends object> {
  open: boolean
  onClose: () => void
  title: string
  record: Row | null | undefined
  fields: RecordField<Row>[]
  /** Gets what was changed, numbers as numbers. False tells that it wasn't saved. */
  onSave?: (changes: Partial<Row>) => Promise<unknown>
  /**
   * Takes away the switch, which is the one way into editing.
   */
  readOnly?: boolean
  /** What the entries are checked against is still on its way. */
  waits?: boolean
  /** What can be done with the record, behind its fields. */
  actions?: ReactNode
}

/** One record to read, and to edit in place. */
export function RecordModal<Row extends object>({ open, onClose, title, record, ...view }: RecordModalProps<Row>) {
  // Without a record the view is unmounted, so the next one starts in reading mode with its own
  // entries.
  return (
    <Modal open={open && Boolean(record)} wide title={<bdi>{title}</bdi>} onClose={onClose}>
      {record && <RecordView name={title} record={record} {...view} />}
    </Modal>
  )
}

/**
 * Takes in every property, also those without a field, so that an `editable` function can ask for
 * them.
 */
const entriesOf = (record: object): Record<string, string> =>
  Object.fromEntries(Object.entries(record).map(([key, value]) => [key, textOf(value)]))

type RecordViewProps<Row extends object> = Omit<RecordModalProps<Row>, 'open' | 'onClose' | 'title' | 'record'> & {
  record: Row
  name: string
}

function RecordView<Row extends object>(props: RecordViewProps<Row>) {
  const { name, record, fields, onSave, readOnly, waits, actions } = props
  const { t } = useLanguage()
  const dialog = useContext(DialogContext)
  // The record that the entries were made from.
  const [shown, setShown] = useState(record)
  const [entries, setEntries] = useState(() => entriesOf(record))
  const [editing, setEditing] = useState(false)

  const show = () => {
    setEntries(entriesOf(record))
    setEditing(false)
  }
  // Done while rendering, so that the entries of the record before don't get painted beside the
  // new one. Setting `shown` ends it after one more round. Objects are compared by identity: a
  // fresh copy with the same values also ends editing and drops what was typed, so callers have to
  // keep the object while somebody edits.
  if (record !== shown) {
    setShown(record)
    show()
  }

  // Asked anew at each rendering, so one entry can open or close another field.
  const isEdited = ({ editable = true }: RecordField<Row>) =>
    editing && (typeof editable === 'function' ? editable(entries) : editable)
  function changes(): Partial<Row> {
    const changed: Partial<Row> = {}
    // A field that was closed by another entry is left out, even if something was typed in it
    // before.
    for (const { key, type } of fields.filter(isEdited)) {
      const entry = entries[key] ?? ''
      // Compared as texts, before any conversion. With a name "Noor" and an amount of 5, emptying
      // the amount alone gives { amount: null }, and the name stays out.
      if (entry === textOf(record[key])) continue
      const value = type === 'number' ? (entry === '' ? null : num(entry)) : entry.trim()
      Object.assign(changed, { [key]: value })
    }
    return changed
  }

  function switchMode() {
    // The entries already match the record here, as every way out of editing resets them.
    if (!editing) setEditing(true)
    else if (confirmDiscard(dialog ?? undefined)) show()
  }

  // Used in both modes. Inside the form a field that can't be edited still reads as text, from the
  // record, while its hint follows the entries.
  const rows = (
    <div className="grid gap-x-6 sm:grid-cols-2">
      {fields.map(field => {
        const className = field.full ? 'sm:col-span-full' : ''
        const entry = entries[field.key] ?? ''
        return isEdited(field) ? (
          <FieldLabel
            key={field.key}
            label={field.label}
            hint={field.hint?.(entry)}
            error={field.check?.(entry)}
            errorTestId={`record-${field.key}-err`}
            className={className}
          >
            <RecordControl
              field={field}
              entry={entry}
              onEntry={typed => setEntries({ ...entries, [field.key]: typed })}
            />
          </FieldLabel>
        ) : (
          <dl key={field.key} className={`mb-4 min-w-0 ${className}`}>
            <dt className="mb-1.5 text-sm font-medium text-slate-600">{field.label}</dt>
            <dd data-testid={`record-${field.key}`} className="break-words py-2 text-sm text-slate-900">
              <bdi>{shownText(field, record)}</bdi>
              {field.hint && <span className="block text-slate-600">{field.hint(entry)}</span>}
            </dd>
          </dl>
        )
      })}
    </div>
  )

  // The form gets the typed name where there is such a field, so a rename is reported under the
  // new one. `changes` runs at saving, not at rendering. The actions stand outside the form and
  // don't belong to what it submits.
  return (
    <>
      {!readOnly && (
        <div className="mb-4 flex justify-end">
          <button
            type="button"
            data-testid="record-mode"
            aria-pressed={editing}
            onClick={switchMode}
            className={secondaryBtnCls}
          >
            {editing ? <Eye aria-hidden className="size-4" /> : <Pencil aria-hidden className="size-4" />}
            {t(editing ? 'viewing_mode' : 'switch_to_edit')}
          </button>
        </div>
      )}
      {editing ? (
        <Form
          id="record"
          recordName={fields.some(({ key }) => key === 'name') ? entries.name : name}
          onSave={() => onSave?.(changes())}
          incomplete={waits}
          onClose={show}
        >
          {rows}
        </Form>
      ) : (
        rows
      )}
      {actions}
    </>
  )
}

function shownText<Row extends object>({ key, format }: RecordField<Row>, record: Row): ReactNode {
  const value = record[key]
  // The dash stands for an empty text. A `format` gets the raw value, also a missing one, and no
  // dash is added to its result.
  return format ? format(value, record) : textOf(value) || '-'
}

interface RecordControlProps<Row extends object> {
  field: RecordField<Row>
  entry: string
  onEntry: (entry: string) => void
}

function RecordControl<Row extends object>({ field, entry, onEntry }: RecordControlProps<Row>) {
  const { key, type = 'text', options = [], required } = field
  const common = {
    'data-testid': `record-f-${key}`,
    required,
    value: entry,
  }
  // Hands over the text itself, not a change event.
  if (type === 'number') return <AmountInput {...common} onText={onEntry} />

  const text = {
    ...common,
    className: inputCls,
    // Typed by the one thing it reads, so that it suits an input and a select alike.
    onChange: ({ target }: { target: { value: string } }) => onEntry(target.value),
  }
  if (type !== 'select') return <input {...text} type={type} />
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
