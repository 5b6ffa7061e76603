import { formText } from '../../forms/formTexts'
import { fillTemplate } from '../../text/fillTemplate'
import { storedLang } from '../../text/language'
import { apart } from '../../text/ltr'
import { uid } from '../../text/uid'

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

const tell = (key: 'saved' | 'marked_sent') => (name: string, next?: ToastAction[]) =>
  showToast(fillTemplate(formText(storedLang(), key), { name: apart(name.trim()) }), 'success', next)

/** Tells that a record was saved, by the name that the user knows it by. */
export const tellSaved = tell('saved')

/** Tells of a paper for somebody else that it is only known as sent from now on. */
export const tellMarkedSent = tell('marked_sent')

export function onToast(listener: (toast: ToastMessage) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
