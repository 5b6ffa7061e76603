import { useEffect, useState } from 'react'
import { lockStatus } from './appLock'

/** Somebody who only answers a call isn't asked again. */
const UNLOCKED_MS = 60_000

/** Whether the app waits for its owner: at its start, and when it comes back after a while. */
export function useAppLock(): [locked: boolean, unlock: () => void] {
  const [locked, setLocked] = useState(() => lockStatus().enabled)
  useEffect(() => {
    let hiddenAt = Number.POSITIVE_INFINITY
    function noticeReturn() {
      if (document.hidden) hiddenAt = Date.now()
      else if (Date.now() - hiddenAt > UNLOCKED_MS && lockStatus().enabled) setLocked(true)
    }
    document.addEventListener('visibilitychange', noticeReturn)
    return () => document.removeEventListener('visibilitychange', noticeReturn)
  }, [])
  return [locked, () => setLocked(false)]
}
