import { useEffect, useState } from 'react'
import { createStore } from '../../store'
import { useMedia } from '../useMedia'

/**
 * Where messages stand. At the foot of a page they cover nothing for good: whatever lies there scrolls away from under
 * them, down to the page's own footer.
 */
export const toastPlace = createStore({ at: 'foot' as HTMLElement | 'top' | 'foot' })

/** Room for messages on a screen whose buttons stand at its foot: its own on a wide one, else above everything. */
export function ToastPlace() {
  const isWide = useMedia('(width >= 64rem)', false)
  const [element, setElement] = useState<HTMLElement | null>(null)
  useEffect(() => {
    toastPlace.set({ at: element ?? 'top' })
    return () => toastPlace.set({ at: 'foot' })
  }, [element])
  return isWide && <div ref={setElement} className="shrink-0 empty:hidden" />
}
