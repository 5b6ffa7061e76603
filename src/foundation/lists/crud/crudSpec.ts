import type { Find } from '../../forms/FindInput'
import type { Suggest } from '../../forms/SuggestInput'
import type { Chosen, PersonKind } from '../../records/people'
import type { Bilingual } from '../../text/language'
import { storedPerson } from '../../text/names'
import { textOf } from '../../text/numbers'
import { type FieldOf, isMissing } from '../table/columns'

type Text = string | Bilingual
type OptionValue = string | number

export interface CrudOption {
  v: OptionValue
  l: Text
}

/** The `pattern` of years, which nobody writes with a comma. Their registers check what a year can be. */
export const YEAR = '\\d+'

export type FormValues = Record<string, unknown>
type FieldValue = OptionValue | boolean
/** Changes some fields of a form, also by what they hold at that moment. */
export type Fill = (changes: FormValues | ((now: FormValues) => FormValues)) => void
export type LineValues = Record<string, unknown>

export interface CrudLineColumn {
  key: string
  label: Text
  type?: 'text' | 'number' | 'select'
  options?: CrudOption[]
  /** As of a field. */
  find?: Find
  nameOf?(value: string): string | undefined
  /** Fields that follow from a choice, laid over the line. */
  onPick?: (value: OptionValue, line: LineValues) => LineValues | undefined
  readOnly?: boolean
  /** Of a typed text. */
  required?: boolean
  default?: unknown
}

/** A field as the form reads it. */
export interface AnyField<Row extends object = object> {
  key: string
  label: Text
  /** A kind of person is found by typing; the field holds the id. A "person" is anybody, known by the name alone. */
  type?:
    | 'text'
    | 'person'
    | 'tel'
    | 'email'
    | 'number'
    | 'date'
    | 'select'
    | 'yes_no'
    | 'textarea'
    | 'lines'
    | PersonKind
  /** Of a person: the field that keeps the name, which needs no field of its own. */
  nameKey?: string
  /** Of a person: those to choose from, where they aren't all of the kind. */
  among?: Chosen
  required?: boolean
  /** One without a value says what no choice means. */
  options?: CrudOption[] | ((values: FormValues) => CrudOption[])
  /** Has the user choose out of more records than a list can hold. */
  find?: Find
  /** What a record is known by that was chosen before. */
  nameOf?(value: string, values: FormValues): string | undefined
  /** Proposes texts, where any other can be typed as well. */
  suggest?(text: string, values: FormValues): ReturnType<Suggest>
  /** The field that keeps which of several records with one text was chosen. */
  idKey?: string
  hidden?(values: FormValues, row?: Row): boolean
  readOnlyOnEdit?: boolean
  /** The same of some records only. */
  isLocked?(row: Row): boolean
  /** Says below the field what follows from it. */
  hint?: Text
  /** Says below a locked field how it can be corrected. */
  lockedHint?: Text
  /**
   * Called after the field took another value, with those that the form held before. `fill` lays other fields over it. The
   * form isn't saved while what follows from the change is still on its way.
   */
  onChange?: (value: FieldValue, fill: Fill, values: FormValues) => unknown
  /** What the form asks before it is saved, where the entry is hardly right. */
  asks?(values: FormValues, row?: Row): Text | null
  default?: unknown
  /** Of "lines". */
  cols?: CrudLineColumn[]
  /** The lines follow from another field: none is added or taken away. */
  fixed?: boolean
  addLabel?: Text
  /** Of a number that is written without commas. */
  pattern?: string
  /** False for what only helps to fill the form: it is no part of the record that is saved. */
  stored?: boolean
}

interface StoredField<Row extends object> extends AnyField<Row> {
  key: FieldOf<Row>
  nameKey?: FieldOf<Row>
  idKey?: FieldOf<Row>
  stored?: true
}
interface UnstoredField<Row extends object> extends AnyField<Row> {
  stored: false
}

/** A field of a form: one of the record, or one that isn't stored and may have any name. */
export type CrudField<Row extends object> = StoredField<Row> | UnstoredField<Row>

const START: { [Type in NonNullable<AnyField['type']>]?: unknown } = { lines: [], yes_no: false }

/** What a new form starts with. */
export const defaultFormValues = (fields: readonly Pick<AnyField, 'key' | 'type' | 'default'>[]): FormValues =>
  Object.fromEntries(fields.map(({ key, type, default: start }) => [key, start ?? START[type ?? 'text'] ?? '']))

/** A lone minus or point. */
const isUnfinished = ({ type }: Pick<AnyField, 'type'>, value: unknown): boolean =>
  type === 'number' && !isMissing(value) && Number.isNaN(Number(value))

/** The first field that must be filled and isn't, or that holds the beginning of a number. */
export const firstMissing = <Row extends object>(
  fields: readonly AnyField<Row>[],
  values: FormValues,
  row?: Row,
): AnyField<Row> | undefined =>
  fields.find(field => {
    const value = values[field.key]
    const empty = isMissing(value) || (Array.isArray(value) && value.length === 0)
    return ((field.required && empty) || isUnfinished(field, value)) && !field.hidden?.(values, row)
  })

type KeysOf<Field> = Field extends { stored: false }
  ? never
  :
      | (Field extends { key: infer Key } ? Key : never)
      | (Field extends { nameKey: infer Key } ? Key : never)
      | (Field extends { idKey: infer Key } ? Key : never)

type ValueOf<Column, Field> = Field extends { required: true; hidden?: undefined } | { type: 'yes_no' }
  ? NonNullable<Column>
  : Column | null

/**
 * What a form gives of a record: for each field what its column holds, and null where it can be left empty. The compiler
 * knows which fields those are when their list ends in `satisfies CrudField<Row>[]` and names no type before.
 */
export type EnteredRecord<Row extends object, Field> = {
  [One in Field as KeysOf<One> & keyof Row]: ValueOf<Row[KeysOf<One> & keyof Row], One>
}

const isText = (type: AnyField['type']) => !type || type === 'text' || type === 'textarea' || type === 'person'

/** What was never said is what a new record starts with. */
export const isYes = (field: Partial<AnyField>, value: unknown): boolean => (value ?? field.default) === true

function storedValue(field: Partial<AnyField>, value: unknown): unknown {
  const { type, cols = [] } = field
  if (type === 'yes_no') return isYes(field, value)
  if (type === 'lines' && Array.isArray(value)) {
    const numbers = cols.flatMap(({ key, type }) => (type === 'number' ? [key] : []))
    return value.map(line => ({
      ...line,
      ...Object.fromEntries(
        numbers.filter(key => key in line).map(key => [key, storedValue({ type: 'number' }, line[key])]),
      ),
    }))
  }
  const entered = isText(type) && typeof value === 'string' ? value.trim() : value
  if (isMissing(entered)) return null
  if (type === 'person') return storedPerson(textOf(entered))
  return type === 'number' ? Number(entered) : entered
}

/** The form as the database takes it: what was left empty is null. */
export function recordOf<Row extends object, Field extends AnyField<Row>>(
  fields: readonly Field[],
  values: FormValues,
): EnteredRecord<Row, Field> {
  const columns = fields
    .filter(({ stored }) => stored !== false)
    .flatMap(field => [field, ...[field.nameKey, field.idKey].flatMap(key => (key ? [{ key }] : []))])
    // Each field belongs to a column, and its controls give what that holds.
    .map((field): unknown[] => [field.key, storedValue(field, values[field.key])])
  return Object.fromEntries(columns)
}
