import { useEffect } from 'react'

/** Asks the service at once and then again and again, but only for a page that somebody can see. */
export function useAskedAgain(ask: (() => Promise<void>) | null, everyMs: number): void {
  useEffect(() => {
    if (!ask) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let running = false
    let over = false

    async function next() {
      clearTimeout(timer)
      if (running || over || document.visibilityState === 'hidden') return
      running = true
      await ask?.()
      running = false
      if (!over) timer = setTimeout(next, everyMs)
    }
    next()
    document.addEventListener('visibilitychange', next)
    return () => {
      over = true
      clearTimeout(timer)
      document.removeEventListener('visibilitychange', next)
    }
  }, [ask, everyMs])
}
