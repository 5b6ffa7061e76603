import { useEffect, useState } from 'react'
import type { PublicAd } from './placedAds'

const prefersStillness = () => Boolean(window.matchMedia?.('(prefers-reduced-motion: reduce)').matches)

/** Turns the ads of a slideshow, each after its own time. */
export function useAdSlideIndex(ads: PublicAd[]) {
  const [chosen, setI] = useState(0)
  /** While somebody points at the ads or reaches them by keyboard. */
  const [paused, setPaused] = useState(false)
  /** Until the visitor starts the ads again. */
  const [stopped, setStopped] = useState(prefersStillness)

  const n = ads.length
  const i = Math.max(0, Math.min(chosen, n - 1))
  const cur = ads.at(i)
  const slideTime = (cur?.design.dur ?? 6) * 1000

  useEffect(() => {
    if (n < 2 || paused || stopped) return
    const timer = setTimeout(() => setI((i + 1) % n), slideTime)
    return () => clearTimeout(timer)
  }, [i, n, paused, stopped, slideTime])

  /** Of the frame around the ads. */
  const frame = {
    onPointerEnter: () => setPaused(true),
    onPointerLeave: () => setPaused(false),
    onFocus: () => setPaused(true),
    onBlur: () => setPaused(false),
  }
  return { i, setI, frame, stopped, setStopped, n, cur }
}
