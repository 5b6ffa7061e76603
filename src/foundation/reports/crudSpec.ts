import type { Bilingual } from '../text/language'
import { isMissing } from './columns'

type Text = string | Bilingual
type OptionValue = string | number

export interface CrudOption {
  v: OptionValue
  l: Text
}

export type FormValues = Record<string, unknown>
export type LineValues = Record<string, unknown>

export interface CrudLineColumn {
  key: string
  label: Text
  type?: 'text' | 'number' | 'select'
  options?: CrudOption[]
  /** Fields that follow from a choice, laid over the line. */
  onPick?: (value: OptionValue, line: LineValues) => LineValues | undefined
  readOnly?: boolean
  default?: unknown
}

export interface CrudField<Row extends object = object> {
  key: string
  label: Text
  type?: 'text' | 'number' | 'date' | 'select' | 'textarea' | 'lines'
  required?: boolean
  options?: CrudOption[] | ((values: FormValues) => CrudOption[])
  hidden?(values: FormValues, row?: Row): boolean
  readOnlyOnEdit?: boolean
  /** Called after a choice was stored; `fill` lays other fields over the form. */
  onChange?: (value: OptionValue | '', fill: (values: FormValues) => void) => void
  default?: unknown
  /** Of "lines". */
  cols?: CrudLineColumn[]
  addLabel?: Text
}

/** What a new form starts with. */
export const defaultFormValues = (fields: Pick<CrudField, 'key' | 'type' | 'default'>[]): FormValues =>
  Object.fromEntries(fields.map(field => [field.key, field.default ?? (field.type === 'lines' ? [] : '')]))

/** A lone minus or point. */
const isUnfinished = ({ type }: Pick<CrudField, 'type'>, value: unknown): boolean =>
  type === 'number' && !isMissing(value) && Number.isNaN(Number(value))

/** The first field that must be filled and isn't, or that holds the beginning of a number. */
export const firstMissing = <Row extends object>(
  fields: CrudField<Row>[],
  values: FormValues,
  row?: Row,
): CrudField<Row> | undefined =>
  fields.find(field => {
    const value = values[field.key]
    const empty = isMissing(value) || (Array.isArray(value) && value.length === 0)
    return ((field.required && empty) || isUnfinished(field, value)) && !field.hidden?.(values, row)
  })

/** The form as the database takes it: what was left empty is null. */
export const recordOf = (fields: Pick<CrudField, 'key' | 'type'>[], values: FormValues): FormValues =>
  Object.fromEntries(
    fields.map(({ key, type }) => {
      const value = values[key]
      if (isMissing(value)) return [key, null]
      return [key, type === 'number' ? Number(value) : value]
    }),
  )
