/*
 * Draws a dialog for one record from a list of field descriptions and hands the result to the
 * caller to save. The typed values live in one state object keyed by field; the controls read from
 * it and write back through fill. Submitting looks for a missing required field first, then asks
 * the caller's validate, and only then calls onSave. An objection at either step is shown above
 * the button and ends the attempt with the values untouched.
 */
import { LoaderCircle } from 'lucide-react'
import { type FormEvent, useRef, useState } from 'react'
import { AmountInput } from '../kit/AmountInput'
import { FieldLabel } from '../kit/FieldLabel'
import { DateInput } from '../kit/fields'
import { Modal } from '../kit/Modal'
import { dialogBarCls, inputCls, primaryBtnCls } from '../kit/theme'
import { type Bilingual, useLanguage } from '../text/language'
import { textOf } from '../text/numbers'
import { pickLang } from '../text/pickLang'
import { type AnyField, defaultFormValues, type FormValues, firstMissing, type LineValues, recordOf } from './crudSpec'
import { LinesField } from './LinesField'
import { reportText } from './texts'

interface CrudFormProps<Row extends object> {
  /**
   * Begins the test ids of the form, its fields, its error and its button.
   */
  id: string
  title: string
  fields: AnyField<Row>[]
  /** What the form starts with beside the defaults of its fields. */
  initial: object | undefined
  /** The record being edited. */
  row?: Row
  /**
   * A text stops the save and is shown as the error; null, undefined or an empty text lets it go
   * on.
   */
  validate?: (values: FormValues, row?: Row) => string | Bilingual | null | undefined
  /**
   * Gets the record that recordOf makes of the values, the row being edited if there is one, and
   * the values as they stand in the form.
   */
  onSave: (record: FormValues, row: Row | undefined, entered: FormValues) => Promise<unknown>
  onClose: () => void
}

/** The form of one record. It closes once the record is saved; until then everything typed stays. */
export function CrudForm<Row extends object>(props: CrudFormProps<Row>) {
  const { id, title, fields, initial, row, validate, onSave, onClose } = props
  const { lang } = useLanguage()
  const form = useRef<HTMLFormElement>(null)
  // Worked out once, when the form is mounted: a later change of initial or fields doesn't reset
  // what was typed. The row itself isn't read here, so an edit has to bring its values through
  // initial, which wins over the defaults.
  const [values, setValues] = useState<FormValues>(() => ({ ...defaultFormValues(fields), ...initial }))
  const [error, setError] = useState('')
  const [saving, setSaving] = useState(false)

  // Merges into the latest state, not into the values of this render. A select relies on this: it
  // fills its own key and its onChange may fill others right after, and neither call undoes the
  // other.
  const fill = (changes: FormValues) => setValues(current => ({ ...current, ...changes }))

  async function save(event: FormEvent) {
    event.preventDefault()
    // Keeps a second submit from saving the record twice while onSave still runs.
    if (saving) return
    setError('')
    const missing = firstMissing(fields, values, row)
    if (missing) {
      setError(`${reportText(lang, 'fill_in')}${pickLang(missing.label, lang)}`)
      // Finds the control by its name, which FieldControl sets to the field's key. The result can
      // be null, or a list where several controls share a name, so it is checked before it gets
      // the focus.
      const control = form.current?.elements.namedItem(missing.key)
      if (control instanceof HTMLElement) control.focus()
      return
    }
    // Asked only once the required fields are filled, so validate needn't report those.
    const objection = pickLang(validate?.(values, row), lang)
    if (objection) {
      setError(objection)
      return
    }
    // Disables the button and also keeps the dialog from being closed until the answer is there.
    setSaving(true)
    try {
      // Table sources answer with null or false when nothing was saved.
      const saved = await onSave(recordOf(fields, values), row, values)
      // Any other answer closes the form, undefined included, so an onSave that returns nothing
      // counts as saved.
      if (saved !== false && saved !== null) onClose()
    } finally {
      // Runs after a refusal or a thrown error too; otherwise the form could be neither saved
      // again nor closed.
      setSaving(false)
    }
  }

  // The browser's own checks are off, so the messages come from save. Hidden fields are worked out
  // from the current values on each render, so a choice in one field can show or hide another.
  return (
    <Modal open wide title={title} onClose={() => !saving && onClose()}>
      <form ref={form} data-testid={`${id}-form`} noValidate autoComplete="off" onSubmit={save}>
        <div className="grid gap-x-4 sm:grid-cols-2">
          {fields
            .filter(field => !field.hidden?.(values, row))
            .map(field =>
              field.type === 'lines' ? (
                <div key={field.key} className="min-w-0 sm:col-span-full">
                  <LinesField
                    field={field}
                    value={linesOf(values[field.key])}
                    onChange={lines => fill({ [field.key]: lines })}
                    lang={lang}
                  />
                </div>
              ) : (
                <div key={field.key} className={field.type === 'textarea' ? 'sm:col-span-full' : ''}>
                  <FieldLabel label={`${pickLang(field.label, lang)}${field.required ? ' *' : ''}`}>
                    <FieldControl
                      testId={`${id}-f-${field.key}`}
                      field={field}
                      values={values}
                      fill={fill}
                      locked={Boolean(row && field.readOnlyOnEdit)}
                    />
                  </FieldLabel>
                </div>
              ),
            )}
        </div>
        {error && (
          <p
            data-testid={`${id}-error`}
            role="alert"
            className="mb-4 rounded-lg bg-rose-50 px-3 py-2 text-sm text-rose-800"
          >
            {error}
          </p>
        )}
        <div className={dialogBarCls}>
          <button type="submit" data-testid={`${id}-save`} disabled={saving} className={primaryBtnCls}>
            {saving && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
            {reportText(lang, 'save')}
          </button>
        </div>
      </form>
    </Modal>
  )
}

/**
 * A field without lines yet may hold undefined or another value that is no array; it is shown as
 * an empty list.
 */
const linesOf = (value: unknown): LineValues[] => (Array.isArray(value) ? value : [])

interface FieldControlProps<Row extends object> {
  testId: string
  field: AnyField<Row>
  values: FormValues
  fill: (changes: FormValues) => void
  /**
   * Set for a field that can't be changed once the record exists.
   */
  locked: boolean
}

/**
 * Picks the control by the field's type and writes each change back under its key. Number fields
 * store the typed text as well; nothing is converted here.
 */
function FieldControl<Row extends object>({ testId, field, values, fill, locked }: FieldControlProps<Row>) {
  const { lang } = useLanguage()
  const { key, type, required } = field
  const value = textOf(values[key])
  const common = { 'data-testid': testId, name: key, 'aria-required': required }
  // Greys out a locked box. A select has no read-only state in HTML, so it is disabled instead and
  // does without these classes.
  const boxCls = `${inputCls} read-only:bg-slate-100 read-only:text-slate-600`
  const enter = ({ target }: { target: { value: string } }) => fill({ [key]: target.value })

  switch (type) {
    case 'select': {
      // Options given as a function depend on the other values, so they are worked out anew on
      // each render.
      const options = typeof field.options === 'function' ? field.options(values) : (field.options ?? [])
      return (
        <select
          {...common}
          value={value}
          disabled={locked}
          onChange={({ target }) => {
            // The browser reports the choice as text. Looking it up gives back the option's own
            // value, so 3 stays a number and doesn't become '3'; the dash gives an empty text.
            const chosen = options.find(({ v }) => String(v) === target.value)?.v ?? ''
            // Comes before the field's onChange, so whatever that fills in for the same key wins.
            fill({ [key]: chosen })
            field.onChange?.(chosen, fill)
          }}
          className={inputCls}
        >
          <option value="">—</option>
          {options.map(({ v, l }) => (
            <option key={v} value={v}>
              {pickLang(l, lang)}
            </option>
          ))}
        </select>
      )
    }
    case 'textarea':
      return <textarea {...common} rows={3} value={value} readOnly={locked} onChange={enter} className={boxCls} />
    case 'date':
      return <DateInput {...common} value={value} readOnly={locked} onChange={enter} />
    case 'number':
      return (
        <AmountInput
          {...common}
          signed
          value={value}
          readOnly={locked}
          onText={text => fill({ [key]: text })}
          className={boxCls}
        />
      )
    default:
      return <input {...common} value={value} readOnly={locked} onChange={enter} className={boxCls} />
  }
}
