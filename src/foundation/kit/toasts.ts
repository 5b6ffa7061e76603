import { uid } from '../text/uid'

export type ToastKind = 'error' | 'success' | 'info'

export interface ToastMessage {
  id: string
  message: string
  kind: ToastKind
}

const listeners = new Set<(toast: ToastMessage) => void>()

/** Tells the user how something ended. Without a host on the page the message is lost. */
export function showToast(message: string, kind: ToastKind = 'error'): void {
  const toast = { id: uid(), message, kind }
  for (const listener of listeners) listener(toast)
}

export function onToast(listener: (toast: ToastMessage) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
