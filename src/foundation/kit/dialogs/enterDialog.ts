import { isShown } from '../isShown'
import { placeInList } from '../presses/placeInList'
import { openDialogs } from './dialogs'

interface OpenDialog {
  panel: HTMLElement
  /** What had the focus before, then what had it before the dialog around that was opened, and so on. */
  openers: HTMLElement[]
}

/** The open dialogs of the page, the newest last. Only that one answers to keys. */
const dialogs: OpenDialog[] = []

export function focusedBeforeOpening(): HTMLElement[] {
  const focused = document.activeElement
  if (!(focused instanceof HTMLElement)) return []
  const around = dialogs.find(({ panel }) => panel.contains(focused))
  return [focused, ...(around?.openers ?? [])]
}

/** Takes the focus into a dialog and keeps it there, until the returned function gives it back. */
export function enterDialog(panel: HTMLElement, openers: HTMLElement[], close: () => void): () => void {
  const dialog = { panel, openers }
  const places = openers.filter(({ tabIndex }) => tabIndex >= 0).map(opener => placeInList(opener))
  dialogs.push(dialog)
  openDialogs.set({ count: dialogs.length })

  const onKeyDown = (event: KeyboardEvent) => {
    if (dialogs.at(-1) !== dialog) return
    if (event.key === 'Tab') keepTabInside(panel, event)
    if (event.key !== 'Escape') return
    event.preventDefault()
    event.stopImmediatePropagation()
    close()
  }
  document.addEventListener('keydown', onKeyDown)

  const focusing = setTimeout(() => {
    if (!panel.contains(document.activeElement)) panel.focus({ preventScroll: true })
  })

  return () => {
    clearTimeout(focusing)
    document.removeEventListener('keydown', onKeyDown)
    dialogs.splice(dialogs.indexOf(dialog), 1)
    openDialogs.set({ count: dialogs.length })
    // Another dialog may have taken the focus already.
    if (document.activeElement !== document.body) return
    if (places.some(giveBack => giveBack())) return
    const next = filledButton() ?? openers.find(({ isConnected }) => isConnected)
    next?.focus()
  }
}

/**
 * What most people come to the screen for, so that the next record is a key away, also after the first one, whose button
 * leaves with it, and after a form that another screen opened.
 */
export const filledButton = () =>
  [...document.querySelectorAll<HTMLElement>('main button.border-brand.bg-brand:not(:disabled, table *, form *)')].at(
    -1,
  )

const TAB_STOPS = 'a[href], button, input, select, textarea, summary, [tabindex]'

function keepTabInside(panel: HTMLElement, event: KeyboardEvent): void {
  const stops = [...panel.querySelectorAll<HTMLElement>(TAB_STOPS)].filter(
    element => element.tabIndex >= 0 && !element.matches(':disabled') && isShown(element),
  )
  const focused = document.activeElement
  const leavesAtStart = event.shiftKey && (focused === panel || focused === stops[0])
  const leavesAtEnd = !event.shiftKey && focused === stops.at(-1)
  if (!leavesAtStart && !leavesAtEnd && panel.contains(focused)) return
  event.preventDefault()
  const next = event.shiftKey ? stops.at(-1) : stops[0]
  next?.focus()
}
