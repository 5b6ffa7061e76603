import type { MetChange } from '../backend/formWork'
import type { Lang } from '../text/language'
import { apart } from '../text/ltr'
import { textOf } from '../text/numbers'
import { captionOf } from './CheckedForm'
import { isControl } from './controls'
import { heldBy } from './fieldChanges'
import { formText } from './formTexts'

/** The caption of a column's field, and what a value of it reads like; null where another column says the same. */
export type DescribeColumn = (column: string, value: unknown) => { caption: string; text: string } | null

/** What others stored in fields that were changed here too: each with its caption, as the form around shows values. */
export function metWords(
  met: MetChange[],
  form: HTMLElement,
  lang: Lang,
  describe: DescribeColumn = () => null,
): string[] {
  const controls = [...form.querySelectorAll('input, select, textarea')].filter(isControl)
  const words = met.map(({ column, typed, stored }) => {
    const known = describe(column, stored)
    if (known) return `${known.caption}: ${apart(known.text || formText(lang, 'nothing'))}`
    // The field is the one that shows what was typed.
    const control = controls.find(one => textOf(typed) !== '' && heldBy(one) === textOf(typed))
    if (!control || stored instanceof Object) return ''
    const options = control instanceof HTMLSelectElement ? [...control.options] : []
    const chosen = options.find(({ value }) => value === textOf(stored))
    return `${captionOf(control)}: ${apart(chosen?.text || textOf(stored) || formText(lang, 'nothing'))}`
  })
  return words.filter(Boolean)
}
