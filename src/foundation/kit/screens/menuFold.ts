import { useEffect } from 'react'
import { createStore, useStore } from '../../store'

const open = createStore({ screens: 0 })
const count = (change: 1 | -1) => open.set({ screens: open.get().screens + change })

/** Folds the menu beside a screen that needs all the width, for as long as it is open. */
export function useFoldedMenu(): void {
  useEffect(() => {
    count(1)
    return () => count(-1)
  }, [])
}

/** Whether such a screen is open. */
export const useNeedsWidth = (): boolean => useStore(open, ({ screens }) => screens > 0)
