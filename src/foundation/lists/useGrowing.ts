import { useState } from 'react'

/** How many records of a long list are drawn: so many more each time that its end, which gets the ref, comes into view. */
export function useGrowing(atOnce: number) {
  const [shown, setShown] = useState(atOnce)

  const showMoreWhenSeen = (end: HTMLElement | null) => {
    if (!end) return
    const observer = new IntersectionObserver(([{ isIntersecting }]) => {
      if (isIntersecting) setShown(shown + atOnce)
    })
    observer.observe(end)
    return () => observer.disconnect()
  }
  return [shown, showMoreWhenSeen] as const
}
