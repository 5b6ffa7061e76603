import { formText } from '../forms/formTexts'
import { fillTemplate } from '../text/fillTemplate'
import { storedLang } from '../text/language'
import { apart } from '../text/ltr'
import { uid } from '../text/uid'

export type ToastKind = 'error' | 'success' | 'info'

/** What one can do next, offered beside a message. */
export interface ToastAction {
  label: string
  run: () => void
}

export interface ToastMessage {
  id: string
  message: string
  kind: ToastKind
  actions: ToastAction[]
}

const listeners = new Set<(toast: ToastMessage) => void>()

/** Tells the user how something ended. Without a host on the page the message is lost. */
export function showToast(message: string, kind: ToastKind = 'error', actions: ToastAction[] = []): void {
  const toast = { id: uid(), message, kind, actions }
  for (const listener of listeners) listener(toast)
}

/** Tells that a record was saved, by the name that the user knows it by. */
export function tellSaved(name: string, next?: ToastAction[]): void {
  showToast(fillTemplate(formText(storedLang(), 'saved'), { name: apart(name.trim()) }), 'success', next)
}

export function onToast(listener: (toast: ToastMessage) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
