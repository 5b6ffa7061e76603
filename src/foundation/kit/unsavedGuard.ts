import { useEffect, useState } from 'react'
import { uid } from '../text/uid'

/** The question of every form that holds unsaved input, by form, in the order in which they turned dirty. */
const questions = new Map<string, string>()
let asksOnLeave = false

/** Asks before a page with unsaved input is closed; the browser words the question. */
function askOnLeave(): void {
  if (asksOnLeave) return
  asksOnLeave = true
  window.addEventListener('beforeunload', event => {
    if (questions.size === 0) return
    event.preventDefault()
    event.returnValue = ''
  })
}

/** Registers a form while it holds input that leaving would lose. */
export function useDirtyForm(dirty: boolean, question: string): void {
  const [form] = useState(uid)
  useEffect(() => {
    askOnLeave()
    if (!dirty) return
    questions.set(form, question)
    return () => {
      questions.delete(form)
    }
  }, [form, dirty, question])
}

/** True when nothing would be lost, or the user agrees to lose it. */
export function confirmDiscard(): boolean {
  const [question] = questions.values()
  if (question === undefined) return true
  if (!window.confirm(question)) return false
  questions.clear()
  return true
}
