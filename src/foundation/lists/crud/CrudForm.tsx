/*
 * Shows one record as a form in a dialog and keeps what is entered in a single state object, keyed
 * by field. Each control reports through `enter`, which stores the entry and then runs the field's
 * `onChange`; that may fill other fields, at once or after a wait. While such a wait lasts, the
 * form is passed on as incomplete. Saving hands over the raw values, and turning them into a
 * record for storage is left to the caller.
 */
import { type ReactNode, useState } from 'react'
import { AmountInput } from '../../forms/AmountInput'
import { ChoiceOption } from '../../forms/ChoiceOption'
import { FieldLabel } from '../../forms/FieldLabel'
import { FindInput } from '../../forms/FindInput'
import { Form } from '../../forms/Form'
import { DateInput } from '../../forms/fields'
import { formText } from '../../forms/formTexts'
import { useNewDay } from '../../forms/newDay'
import { SuggestInput } from '../../forms/SuggestInput'
import { Modal } from '../../kit/dialogs/Modal'
import { inputCls } from '../../kit/theme'
import { ColleagueInput } from '../../records/ColleagueInput'
import { PersonInput } from '../../records/PersonInput'
import { type Bilingual, type Lang, useLanguage } from '../../text/language'
import { shownPerson } from '../../text/names'
import { textOf } from '../../text/numbers'
import { pickLang } from '../../text/pickLang'
import {
  type AnyField,
  defaultFormValues,
  type Fill,
  type FormValues,
  firstMissing,
  isYes,
  type LineValues,
  recordOf,
} from './crudSpec'
import { fieldText } from './fieldColumns'
import { LinesField } from './LinesField'

interface CrudFormProps<Row extends object> {
  /**
   * Root of the test ids: with "p", the field "name" gets "p-f-name".
   */
  id: string
  title: string
  fields: readonly AnyField<Row>[]
  /** What the form starts with beside the defaults of its fields. */
  initial: object | undefined
  /** The record being edited. */
  row?: Row
  /**
   * Asked only once no required field is missing, so it can count on those being filled. Null or
   * undefined means no objection.
   */
  validate?: (values: FormValues, row?: Row) => string | Bilingual | null | undefined
  /** The other records, by which the entries are checked, are still on their way. */
  waits?: boolean
  /** What follows from the entries. */
  foot?: (values: FormValues) => ReactNode
  /**
   * Gets the values as they were entered, including those of hidden fields, not the result of
   * `recordOf`.
   */
  onSave: (entered: FormValues, row: Row | undefined) => Promise<unknown>
  /** What the user knows a saved record by. */
  nameOf: (record: object) => string
  onClose: () => void
}

/** The form of one record. */
export function CrudForm<Row extends object>(props: CrudFormProps<Row>) {
  const { id, title, fields, initial, row, validate, foot, onSave, nameOf, onClose } = props
  const { lang } = useLanguage()
  // Built on the first render only: `initial` wins over the defaults, and a later change of either
  // prop doesn't touch what was typed. Another record therefore needs a newly mounted form.
  const [values, setValues] = useState<FormValues>(() => ({ ...defaultFormValues(fields), ...initial }))

  // The record as it stood on opening. The state setter is dropped on purpose, so this stays fixed
  // while `values` moves on, and an edit can be compared with it.
  const [began] = useState(() => recordOf(fields, values))
  // A form left open past midnight moves to the new day. Whatever equals the old day is replaced,
  // whichever field holds it; other dates stay. An edited record keeps its dates, since there the
  // old day is a fact.
  useNewDay((day, before) => {
    if (row) return
    setValues(now =>
      Object.fromEntries(Object.entries(now).map(([key, value]) => [key, value === before ? day : value])),
    )
  })

  // Worked out anew from the current values, so one entry can show or hide another field. Hiding
  // removes only the control: the value stays in `values` and is still saved.
  const shown = fields.filter(field => !field.hidden?.(values, row))
  // Of several fields that ask something, the first in field order is heard.
  const question = shown.map(field => field.asks?.(values, row)).find(Boolean)

  // Merges into the newest values, not those of the render that made it. An answer that comes late
  // should use the function form, or it builds on values that have since changed.
  const fill: Fill = changes =>
    setValues(now => ({ ...now, ...(typeof changes === 'function' ? changes(now) : changes) }))

  /** How many changes still bring what follows from them. */
  const [following, setFollowing] = useState(0)
  // The entry and its companions go in first, so what `onChange` fills can override them. Its
  // third argument is still the values from before this entry; the new one comes as the first
  // argument.
  const enter: FieldControlProps<Row>['onEnter'] = async (field, value, more) => {
    fill({ [field.key]: value, ...more })
    const follows = field.onChange?.(value, fill, values)
    if (!(follows instanceof Promise)) return
    // A count and not a flag: with two changes under way, the first to finish leaves 1, and the
    // form is still incomplete.
    setFollowing(count => count + 1)
    // `finally` lowers the count after a failure too; otherwise the form would stay incomplete for
    // good.
    await follows.finally(() => setFollowing(count => count - 1))
  }

  // Gives the text of the first objection, or nothing. Missing fields come before `validate`, so
  // only one complaint shows at a time.
  function check() {
    const missing = firstMissing(fields, values, row)
    return missing ? formText(lang, 'fill_in') + pickLang(missing.label, lang) : pickLang(validate?.(values, row), lang)
  }

  // For the name of a saved record, later parts win: the old row, then the entries, then the
  // answer of the save. An answer such as `true` adds nothing, and one with only an id still
  // leaves the typed name.
  return (
    <Modal open wide title={title} onClose={onClose}>
      <Form
        id={id}
        recordName={saved => nameOf({ ...row, ...recordOf(fields, values), ...(saved instanceof Object && saved) })}
        // Table sources answer with null or false when nothing was saved.
        onSave={() => onSave(values, row)}
        check={check}
        incomplete={props.waits || following > 0}
        question={pickLang(question, lang) ?? undefined}
        edited={{
          row,
          entered: row ? began : {},
          // `describe` here is the function below, not this property; it adds the fields, values
          // and language that the caller doesn't have.
          describe: (column, value) => describe(column, value, fields, values, lang),
        }}
      >
        <div className="grid gap-x-4 sm:grid-cols-2">
          {shown.map(field => {
            // A new record is never locked, whatever its fields say, because there is no row yet.
            const locked = Boolean(row && (field.readOnlyOnEdit || field.isLocked?.(row)))
            // Lines replace their whole array through `fill` and not through `enter`, so no
            // `onChange` of the field runs for them.
            return field.type === 'lines' ? (
              <div key={field.key} className="min-w-0 sm:col-span-full">
                <LinesField
                  field={field}
                  value={linesOf(values[field.key])}
                  onChange={lines => fill({ [field.key]: lines })}
                  lang={lang}
                />
              </div>
            ) : (
              <FieldLabel
                key={field.key}
                label={pickLang(field.label, lang)}
                hint={pickLang((locked && field.lockedHint) || field.hint, lang)}
                className={field.type === 'textarea' ? 'sm:col-span-full' : ''}
              >
                <FieldControl
                  testId={`${id}-f-${field.key}`}
                  field={field}
                  values={values}
                  onEnter={enter}
                  locked={locked}
                />
              </FieldLabel>
            )
          })}
        </div>
        {foot?.(values)}
      </Form>
    </Modal>
  )
}

/** What a value of a column reads like in the form. A person is told by the name that is kept beside the id. */
function describe(column: string, value: unknown, fields: readonly AnyField<never>[], values: FormValues, lang: Lang) {
  // A field with a `nameKey` is found by that column alone. Its id column matches nothing and
  // gives null, so a person isn't told twice.
  const field = fields.find(({ key, nameKey }) => (nameKey ?? key) === column)
  if (!field) return null
  return { caption: pickLang(field.label, lang), text: fieldText(field, value, values, lang) }
}

/**
 * A value that isn't an array, such as undefined or null, counts as no lines.
 */
const linesOf = (value: unknown): LineValues[] => (Array.isArray(value) ? value : [])

interface FieldControlProps<Row extends object> {
  testId: string
  field: AnyField<Row>
  values: FormValues
  /** `more` are values that belong to the same entry. */
  onEnter: (field: AnyField<Row>, value: string | number | boolean, more?: FormValues) => void
  /**
   * The value stays visible but can't be changed: text boxes become read-only, selects are
   * disabled, having no read-only state.
   */
  locked: boolean
}

/**
 * Picks the control in a fixed order: `find` first, then `suggest`, then the type. A field with
 * `find` therefore never reaches the switch, whatever its type.
 */
function FieldControl<Row extends object>({ testId, field, values, onEnter, locked }: FieldControlProps<Row>) {
  const { lang } = useLanguage()
  const { key, type, required, nameKey } = field
  // Controls work with text, so a number or a missing value is turned into text here; `yes_no`
  // reads the raw value instead.
  const value = textOf(values[key])
  const common = { 'data-testid': testId, required }
  const boxCls = `${inputCls} read-only:bg-slate-100 read-only:text-slate-600`
  const enter = (entered: string | number | boolean, more?: FormValues) => onEnter(field, entered, more)
  const enterText = ({ target }: { target: { value: string } }) => enter(target.value)

  if (field.find) {
    return (
      <FindInput
        {...common}
        value={value}
        readOnly={locked}
        find={field.find}
        nameOf={chosen => field.nameOf?.(chosen, values)}
        onFound={chosen => enter(chosen)}
        className={boxCls}
      />
    )
  }
  // A locked field falls through to the plain control of its type. Typing without picking a
  // suggestion reports an empty id, which clears the id of an earlier pick that the text no longer
  // matches.
  if (field.suggest && !locked) {
    return (
      <SuggestInput
        {...common}
        value={value}
        onText={(text, _, id = '') => enter(text, field.idKey ? { [field.idKey]: id } : {})}
        suggest={text => field.suggest?.(text, values) ?? []}
      />
    )
  }
  switch (type) {
    case 'select': {
      // Options given as a function follow the other entries, so the choice on offer can change
      // while the form is open.
      const options = typeof field.options === 'function' ? field.options(values) : (field.options ?? [])
      // A select only knows text, so the option is looked up to get its own value back: "5" gives
      // the number 5. The dash stands for '' and is left out where the options have an empty one
      // themselves.
      return (
        <select
          {...common}
          value={value}
          disabled={locked}
          onChange={({ target }) => enter(options.find(({ v }) => String(v) === target.value)?.v ?? '')}
          className={inputCls}
        >
          {options.some(({ v }) => v === '') || <option value="">—</option>}
          {/* What is no longer offered stays chosen where the record knows it. */}
          {field.nameOf && value && !options.some(({ v }) => String(v) === value) && (
            <option value={value}>{field.nameOf(value, values) ?? '—'}</option>
          )}
          {options.map(({ v, l }) => (
            <ChoiceOption key={v} value={v} text={pickLang(l, lang)} />
          ))}
        </select>
      )
    }
    // Stores a real boolean. The text "false" would count as true in a condition.
    case 'yes_no':
      return (
        <select
          {...common}
          value={String(isYes(field, values[key]))}
          disabled={locked}
          onChange={({ target }) => enter(target.value === 'true')}
          className={inputCls}
        >
          <option value="true">{formText(lang, 'yes')}</option>
          <option value="false">{formText(lang, 'no')}</option>
        </select>
      )
    case 'textarea':
      return <textarea {...common} rows={3} value={value} readOnly={locked} onChange={enterText} className={boxCls} />
    case 'date':
      return <DateInput {...common} value={value} readOnly={locked} onChange={enterText} />
    case 'number':
      return (
        <AmountInput
          {...common}
          signed
          pattern={field.pattern}
          value={value}
          readOnly={locked}
          onText={text => enter(text)}
          className={boxCls}
        />
      )
    // The type sets only the keyboard. The input itself stays a text box, so the browser doesn't
    // check the form of an email address.
    case 'tel':
    case 'email':
      // With the keyboard that a phone has for it.
      return (
        <input
          {...common}
          dir="ltr"
          inputMode={type}
          value={value}
          readOnly={locked}
          onChange={enterText}
          className={boxCls}
        />
      )
    // The id goes under `key` and the name under `nameKey` in one update, so the two can't drift
    // apart.
    case 'employee':
    case 'customer':
    case 'supplier':
      return (
        <PersonInput
          {...common}
          kind={type}
          among={field.among}
          value={value}
          knownAs={nameKey && textOf(values[nameKey])}
          readOnly={locked}
          onChoose={(id, name) => enter(id, nameKey ? { [nameKey]: name } : {})}
          className={boxCls}
        />
      )
    // Shows the name in the language of the page, which can differ from the word that is stored.
    case 'person':
      return (
        <ColleagueInput
          {...common}
          value={shownPerson(value, lang)}
          readOnly={locked}
          onText={name => enter(name)}
          className={boxCls}
        />
      )
    // Also takes fields that give no type.
    default:
      return <input {...common} value={value} readOnly={locked} onChange={enterText} className={boxCls} />
  }
}
