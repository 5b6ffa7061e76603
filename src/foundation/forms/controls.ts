import { fillCounts } from '../text/fillCounts'
import { fillTemplate } from '../text/fillTemplate'
import type { Lang } from '../text/language'
import { ltr } from '../text/ltr'
import { formText } from './formTexts'

/** What holds the value of a field. */
export type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement

export const isControl = (element: unknown): element is Control =>
  element instanceof HTMLInputElement || element instanceof HTMLSelectElement || element instanceof HTMLTextAreaElement

/** What is wrong with what a control holds, in the page's language; empty when nothing is. */
export function faultOf(control: Control, lang: Lang): string {
  const { validity, willValidate, required, value } = control
  if (!willValidate) return ''
  if (validity.customError) return control.validationMessage
  // Blanks alone are no entry.
  if (validity.valueMissing || (required && !value.trim())) return formText(lang, 'missing')
  if (validity.valid) return ''
  // As the browser does, for entries of a certain form.
  if (validity.patternMismatch && control.title) return control.title
  if (validity.tooShort && 'minLength' in control) {
    return fillCounts(formText(lang, 'too_short'), { n: control.minLength })
  }
  if (control instanceof HTMLInputElement && control.type === 'number') {
    if (validity.rangeUnderflow) return fillTemplate(formText(lang, 'at_least'), { n: ltr(control.min) })
    if (validity.rangeOverflow) return fillTemplate(formText(lang, 'at_most'), { n: ltr(control.max) })
  }
  if (control instanceof HTMLInputElement && control.type === 'email') return formText(lang, 'not_an_email')
  return formText(lang, control.inputMode === 'decimal' ? 'not_a_number' : 'wrong')
}
