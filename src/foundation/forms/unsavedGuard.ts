import { type RefObject, useContext, useEffect } from 'react'
import { DialogContext } from '../kit/dialogs/dialogs'
import { storedLang } from '../text/language'
import { watchChanges } from './fieldChanges'
import { formText } from './formTexts'

/** Input that leaving would lose. */
interface Unsaved {
  /** The dialog that it was typed in, or the form on a page. */
  place: object | null
  question: () => string
  isDirty: () => boolean
  /** Called when the user agreed to lose it, or it was saved. */
  forget: () => void
}

/** Forms that know themselves what they would lose, in the order in which they turned dirty. */
const dirtyForms = new Set<Unsaved>()
/** Dialogs and page forms, which are asked when it matters. */
const watched = new Set<Unsaved>()

/** What would be lost in a place; everywhere without one. */
const unsavedIn = (place?: object): Unsaved[] =>
  [...dirtyForms, ...watched].filter(input => (!place || input.place === place) && input.isDirty())

export const hasUnsaved = (): boolean => unsavedIn().length > 0

let asksOnLeave = false

/** Asks before a page with unsaved input is closed; the browser words the question. */
function askOnLeave(): void {
  if (asksOnLeave) return
  asksOnLeave = true
  window.addEventListener('beforeunload', event => {
    if (!hasUnsaved()) return
    event.preventDefault()
    event.returnValue = ''
  })
}

/**
 * Registers a form while it holds input that leaving would lose. Forms of the kit do that by themselves; this is for what
 * their fields don't tell, and for another question.
 */
export function useDirtyForm(dirty: boolean, question: string, ownPlace?: object): void {
  const dialog = useContext(DialogContext)
  const place = ownPlace ?? dialog
  useEffect(() => {
    askOnLeave()
    if (!dirty) return
    const form = { place, question: () => question, isDirty: () => true, forget: () => dirtyForms.delete(form) }
    dirtyForms.add(form)
    return () => {
      dirtyForms.delete(form)
    }
  }, [place, dirty, question])
}

/** Registers whatever the user changes in the forms of a container. No form has to say so itself. */
export function useWatchedInput(container: RefObject<HTMLElement | null>, place: object | null): void {
  useEffect(() => {
    if (!container.current || !place) return
    askOnLeave()
    const { stop, ...changes } = watchChanges(container.current)
    const input = { place, question: () => formText(storedLang(), 'unsaved'), ...changes }
    watched.add(input)
    return () => {
      watched.delete(input)
      stop()
    }
  }, [container, place])
}

/** Takes what was typed in a place as saved. */
export function settleInput(place: object): void {
  for (const input of unsavedIn(place)) input.forget()
}

/** True when nothing would be lost, or the user agrees to lose it: in a place, or wherever something was typed. */
export function confirmDiscard(place?: object): boolean {
  const unsaved = unsavedIn(place)
  if (unsaved.length === 0) return true
  if (!window.confirm(unsaved[0].question())) return false
  for (const input of unsaved) input.forget()
  return true
}
