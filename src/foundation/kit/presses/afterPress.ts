let pressed = false
const waiting = new Set<() => void>()

if (typeof document !== 'undefined') {
  document.addEventListener('mousedown', () => (pressed = true), true)
  document.addEventListener(
    'mouseup',
    () => {
      pressed = false
      // The click comes right after this.
      setTimeout(() => {
        for (const change of waiting) change()
        waiting.clear()
      })
    },
    true,
  )
}

/** Makes a change to the page at once, or after the click that is under way: what moves below it would miss it. */
export function afterPress(change: () => void): void {
  if (pressed) waiting.add(change)
  else change()
}
