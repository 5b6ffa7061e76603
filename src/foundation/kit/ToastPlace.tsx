import { createStore } from '../store'
import { useMedia } from './useMedia'

/** Null where messages lie over the top of the page. */
export const toastPlace = createStore({ element: null as HTMLElement | null })

function offer(element: HTMLElement | null) {
  toastPlace.set({ element })
  return () => toastPlace.set({ element: null })
}

/** Room for messages on a wide screen that is full of buttons, so that they cover none. */
export function ToastPlace() {
  const isWide = useMedia('(width >= 64rem)', false)
  return isWide && <div ref={offer} className="shrink-0 empty:hidden" />
}
