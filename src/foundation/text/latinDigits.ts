import { toLatinDigits } from './numbers'

type TextField = HTMLInputElement | HTMLTextAreaElement

/** A password is what was typed. */
const isTextField = (target: EventTarget | null): target is TextField =>
  target instanceof HTMLTextAreaElement || (target instanceof HTMLInputElement && target.type !== 'password')

/** Number fields refuse the Arabic decimal separator, which would make 3.5 into 35. */
const latinText = (field: TextField, text: string | null): string =>
  field.type === 'number' ? toLatinDigits(text).replaceAll('٫', '.') : toLatinDigits(text)

/** Digits of an Arabic keyboard enter every field as Latin ones, also number fields, which refuse the others. */
export function installLatinDigits(): void {
  document.addEventListener(
    'beforeinput',
    event => {
      if (!event.data || !event.cancelable || !isTextField(event.target)) return
      const latin = latinText(event.target, event.data)
      if (latin === event.data) return
      event.preventDefault()
      // Unlike a new value, this keeps the caret and what can be undone.
      document.execCommand('insertText', false, latin)
    },
    true,
  )

  // What a phone's keyboard composes can't be changed before it is done.
  document.addEventListener(
    'compositionend',
    ({ target: field }) => {
      if (!isTextField(field) || field.value === toLatinDigits(field.value)) return
      const { selectionStart, selectionEnd, value } = field
      field.setRangeText(toLatinDigits(value), 0, value.length)
      field.setSelectionRange(selectionStart, selectionEnd)
      field.dispatchEvent(new Event('input', { bubbles: true }))
    },
    true,
  )
}
