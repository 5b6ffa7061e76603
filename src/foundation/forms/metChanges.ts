import type { EditedRecord, MetChange } from '../backend/formWork'
import type { Lang } from '../text/language'
import { apart } from '../text/ltr'
import { textOf } from '../text/numbers'
import { captionOf } from './CheckedForm'
import { isControl } from './controls'
import { heldBy } from './fieldChanges'
import { formText } from './formTexts'

const controlsIn = (form: HTMLElement) => [...form.querySelectorAll('input, select, textarea')].filter(isControl)

/** The field that shows a value, where only one does. */
function holderOf(value: unknown, form: HTMLElement) {
  const text = textOf(value)
  const holders = controlsIn(form).filter(control => text !== '' && heldBy(control) === text)
  return holders.length === 1 ? holders[0] : undefined
}

export function captionOfHolder(value: unknown, form: HTMLElement): string | undefined {
  const control = holderOf(value, form)
  return control && captionOf(control)
}

/** What others stored in fields that were changed here too: each with its caption, as the form around shows values. */
export function metWords(
  met: MetChange[],
  form: HTMLElement,
  lang: Lang,
  describe: EditedRecord['describe'] = () => null,
): string[] {
  const words = met.map(({ column, typed, stored }) => {
    const known = describe(column, stored)
    if (known) return `${known.caption}: ${apart(known.text || formText(lang, 'nothing'))}`
    const control = holderOf(typed, form)
    if (!control || stored instanceof Object) return ''
    const options = control instanceof HTMLSelectElement ? [...control.options] : []
    const chosen = options.find(({ value }) => value === textOf(stored))
    return `${captionOf(control)}: ${apart(chosen?.text || textOf(stored) || formText(lang, 'nothing'))}`
  })
  return words.filter(Boolean)
}
