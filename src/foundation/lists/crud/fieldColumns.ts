import { formText } from '../../forms/formTexts'
import type { Lang } from '../../text/language'
import { shownPerson } from '../../text/names'
import { textOf } from '../../text/numbers'
import { pickLang } from '../../text/pickLang'
import { type AnyColumn, formatValue } from '../table/columns'
import { type AnyField, type FormValues, isYes } from './crudSpec'

/** What a value of a field reads like in its form. */
export function fieldText(field: AnyField<never>, value: unknown, values: FormValues, lang: Lang): string {
  const { options = [], type, nameOf } = field
  if (type === 'yes_no') return formText(lang, isYes(field, value) ? 'yes' : 'no')
  if (Array.isArray(value)) return String(value.length)
  const choices = typeof options === 'function' ? options(values) : options
  const chosen = choices.find(({ v }) => String(v) === textOf(value))
  return (chosen && pickLang(chosen.l, lang)) ?? nameOf?.(textOf(value), values) ?? shownPerson(textOf(value), lang)
}

/** The fields of a form that aren't among these columns, for whoever can only read a record. */
export const fieldColumns = <Row extends object>(
  fields: readonly AnyField<Row>[],
  row: Row,
  lang: Lang,
  known: readonly AnyColumn<Row>[] = [],
): AnyColumn<Row>[] => {
  const values: FormValues = Object.fromEntries(Object.entries(row))
  return fields
    .filter(
      ({ key, nameKey, nameOf, type = 'text', stored, hidden }) =>
        stored !== false &&
        type !== 'lines' &&
        // Of these the record may hold nothing but an id.
        (nameKey || nameOf || !['employee', 'customer', 'supplier'].includes(type)) &&
        !hidden?.(values, row) &&
        !known.some(column => column.key === key || column.key === nameKey),
    )
    .map(field => {
      const value = values[field.nameKey ?? field.key]
      const text = field.type === 'number' ? formatValue('num', value) : fieldText(field, value, values, lang)
      return {
        key: field.key,
        label: field.label,
        ltr: field.type === 'number' || field.type === 'date',
        text: () => text,
      }
    })
}
