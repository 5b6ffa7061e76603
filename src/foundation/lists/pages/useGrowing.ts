import { useState } from 'react'

/**
 * How many records of a long list are drawn: so many more each time that its end, which gets the ref, is but a screen away.
 */
export function useGrowing(atOnce: number) {
  const [shown, setShown] = useState(atOnce)

  const showMoreWhenSeen = (end: HTMLElement | null) => {
    if (!end) return
    const grow: IntersectionObserverCallback = ([{ isIntersecting }]) => {
      if (isIntersecting) setShown(shown + atOnce)
    }
    const observer = new IntersectionObserver(grow, { rootMargin: '100% 0%' })
    observer.observe(end)
    return () => observer.disconnect()
  }
  return [shown, showMoreWhenSeen] as const
}
