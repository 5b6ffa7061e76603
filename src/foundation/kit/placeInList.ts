/** How long a list takes at most to be read again after a step. */
const READ_AGAIN = 5000
const BUTTONS = 'button, a[href], [tabindex="0"]'

/** When the focus last went on to another record by itself. */
export let wentOnAt = Number.NEGATIVE_INFINITY

/** What a button does: its name, where its words change while it asks. */
const stepOf = (button: Element) =>
  button.getAttribute('name') || button.getAttribute('aria-label') || button.textContent

/** Inside a closed menu nothing takes the focus; the button that opens it does. */
function focusOn(button: HTMLElement | undefined): boolean {
  if (!button) return false
  button.focus({ preventScroll: true })
  if (document.activeElement !== button) {
    const menu = button.closest('[popover]')?.id
    document.querySelector<HTMLElement>(`[popovertarget="${menu}"]`)?.focus({ preventScroll: true })
  }
  return document.activeElement !== document.body
}

/**
 * Remembers where in its list a button stands that is about to do something with its record. What this returns gives the
 * focus back, which a disabled button loses. Where the button is gone by then or soon after, as after a decision, the same
 * one of the next record gets it. False where nothing took it.
 */
export function placeInList(pressed: Element | null): () => boolean {
  if (!(pressed instanceof HTMLElement) || pressed === document.body) return () => false
  const list = pressed.closest('tr, li, article')?.parentElement
  const records = [...(list?.children ?? [])]
  const at = records.findIndex(record => record.contains(pressed))
  const others = [...records.slice(at + 1), ...records.slice(0, Math.max(at, 0)).reverse()]
  const step = stepOf(pressed)

  const giveBack = () => {
    if (document.activeElement !== document.body) return true
    if (pressed.isConnected) return focusOn(pressed)
    const buttonsOf = (record: Element) =>
      record.isConnected ? [...record.querySelectorAll<HTMLElement>(BUTTONS)] : []
    const same = others.map(record => buttonsOf(record).find(button => stepOf(button) === step))
    const any = [...records.slice(at, at + 1), ...others].map(record => buttonsOf(record).at(-1))
    const wentOn = [...same, ...any].some(focusOn)
    if (wentOn) wentOnAt = performance.now()
    return wentOn
  }

  return () => {
    const given = giveBack()
    if (list && pressed.isConnected) {
      const changes = new MutationObserver(() => {
        if (pressed.isConnected) return
        changes.disconnect()
        giveBack()
      })
      changes.observe(list, { childList: true, subtree: true })
      setTimeout(() => changes.disconnect(), READ_AGAIN)
    }
    return given
  }
}
