import { enteredAmount } from '../text/numbers'
import { type Control, isControl } from './controls'

export function heldBy(control: Control): string {
  const { type, value, inputMode } = control
  if (control instanceof HTMLInputElement && (type === 'checkbox' || type === 'radio')) return String(control.checked)
  // An amount is the same with its groups and without.
  return (inputMode === 'decimal' && enteredAmount(value)) || value
}

/** What a form would save; a search beside it isn't lost when it goes. */
const controlsIn = (container: HTMLElement): Control[] =>
  [...container.querySelectorAll('input, select, textarea')].filter(
    (control): control is Control => isControl(control) && control.form !== null && control.type !== 'search',
  )

const PRESSES = ['pointerdown', 'keydown', 'click'] as const

/**
 * Watches whether the user changed something in the forms of a container. Every control is compared with what it held
 * before the user came to it, so that what was typed and taken back doesn't count.
 */
export function watchChanges(container: HTMLElement) {
  let before = new WeakMap<Control, string | null>()
  let begun = false

  const remember = () => {
    for (const control of controlsIn(container)) if (!before.has(control)) before.set(control, heldBy(control))
  }
  /** What changed before the user did anything was proposed, as a code is that has to be worked out first. */
  const begin = () => {
    if (begun) return
    begun = true
    for (const control of controlsIn(container)) if (before.get(control) != null) before.set(control, heldBy(control))
  }
  const noteInput = () => {
    begun = true
  }
  const noteChange = ({ target }: Event) => {
    begun = true
    // Filled in by the browser, for example. What it held is gone, so it counts as changed.
    if (isControl(target) && !before.has(target)) before.set(target, null)
  }
  // A dialog opens with the focus in its first field.
  if (container.contains(document.activeElement)) remember()
  // Before those of the container: a scanner types wherever the focus is. A screen reader only clicks.
  for (const press of PRESSES) window.addEventListener(press, begin, true)
  container.addEventListener('input', noteInput, true)
  container.addEventListener('pointerdown', remember, true)
  container.addEventListener('focusin', remember)
  container.addEventListener('change', noteChange, true)

  return {
    // Back on a phone and the browser's own buttons press nothing on the page.
    isDirty: () =>
      begun && controlsIn(container).some(control => before.has(control) && before.get(control) !== heldBy(control)),
    /** Takes what is there now as settled. */
    forget() {
      before = new WeakMap()
      remember()
    },
    stop() {
      for (const press of PRESSES) window.removeEventListener(press, begin, true)
      container.removeEventListener('input', noteInput, true)
      container.removeEventListener('pointerdown', remember, true)
      container.removeEventListener('focusin', remember)
      container.removeEventListener('change', noteChange, true)
    },
  }
}
