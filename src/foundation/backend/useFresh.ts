import { useEffect } from 'react'

/** Less passes between the parts of a screen that open together. */
const JUST_NOW_MS = 1000
const A_WHILE_MS = 30_000

/** Renews what a screen shows when it opens, and when the page comes back to the front after a while. */
export function useFresh(renew: (olderThanMs: number) => void): void {
  useEffect(() => {
    renew(JUST_NOW_MS)
    const returned = () => {
      if (document.visibilityState === 'visible') renew(A_WHILE_MS)
    }
    // Another window in front of this one takes the focus without hiding the page.
    document.addEventListener('visibilitychange', returned)
    window.addEventListener('focus', returned)
    return () => {
      document.removeEventListener('visibilitychange', returned)
      window.removeEventListener('focus', returned)
    }
  }, [renew])
}
