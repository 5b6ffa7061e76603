import { focusHeading } from '../focusHeading'

/** How long a list takes at most to be read again after a step. */
const READ_AGAIN = 5000
const BUTTONS = 'button, a[href], [tabindex="0"]'

/** When the focus last went on to another record, or another step, by itself. */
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
 * one of the next record gets it, and after the last one what is around, if `orAround`. False where nothing took it.
 */
export function placeInList(pressed: Element | null, orAround = false): () => boolean {
  if (!(pressed instanceof HTMLElement) || pressed === document.body) return () => false
  const record = pressed.closest('tr, li, article')
  const list = record?.parentElement
  /** The page, a dialog or a menu: what was decided can be the last of its list, and another list go on. */
  const around = list?.closest<HTMLElement>('[tabindex="-1"]')
  const buttonsIn = (part: Element | null | undefined) => [...(part?.querySelectorAll<HTMLElement>(BUTTONS) ?? [])]
  const step = stepOf(pressed)
  const same = buttonsIn(around ?? list).filter(button => stepOf(button) === step)
  const at = same.indexOf(pressed)
  const nearest = [...same.slice(at + 1), ...same.slice(0, Math.max(at, 0)).reverse()]
  const isNear = (button: Element) => list?.contains(button) === true
  const next = [...nearest.filter(isNear), ...nearest.filter(button => !isNear(button))]
  const records = [record, record?.nextElementSibling, record?.previousElementSibling]

  const giveBack = () => {
    if (document.activeElement !== document.body) return true
    if (pressed.isConnected) {
      // It can take the next step by now.
      if (stepOf(pressed) !== step) wentOnAt = performance.now()
      return focusOn(pressed)
    }
    const left = [...next, ...records.map(one => buttonsIn(one).at(-1))].filter(button => button?.isConnected)
    const wentOn = left.some(focusOn)
    if (wentOn) wentOnAt = performance.now()
    else if (!orAround || !around?.isConnected) return false
    else if (around.tagName === 'MAIN') focusHeading()
    else around.focus({ preventScroll: true })
    return true
  }

  return () => {
    const given = giveBack()
    if (list && pressed.isConnected) {
      const changes = new MutationObserver(() => {
        if (pressed.isConnected) return
        changes.disconnect()
        giveBack()
      })
      changes.observe(around ?? list, { childList: true, subtree: true })
      setTimeout(() => changes.disconnect(), READ_AGAIN)
    }
    return given
  }
}
