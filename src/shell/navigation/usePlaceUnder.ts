import { type RefObject, useLayoutEffect, useState } from 'react'

const SHEET_WIDTH = 767

interface Place {
  width: number
  left: number
  top: number
  maxHeight: number
}

/** Under its launcher, within the window; null for the sheet of narrow screens. */
function placeUnder(launcher: DOMRect | undefined, rtl: boolean): Place | null {
  if (window.innerWidth <= SHEET_WIDTH || !launcher) return null
  const width = Math.min(720, window.innerWidth - 16)
  const wished = rtl ? launcher.left + launcher.width / 2 - width / 2 : launcher.left
  const top = launcher.bottom + 8
  return {
    width,
    left: Math.max(8, Math.min(wished, window.innerWidth - width - 8)),
    top,
    maxHeight: Math.max(300, window.innerHeight - top - 12),
  }
}

/** Where a panel lies below its launcher, also when the window changes; null where it is a sheet. */
export function usePlaceUnder(launcher: RefObject<HTMLElement | null>, dir: 'rtl' | 'ltr'): Place | null {
  const [place, setPlace] = useState<Place | null>({ width: 720, left: 8, top: 64, maxHeight: 560 })
  useLayoutEffect(() => {
    const follow = () => setPlace(placeUnder(launcher.current?.getBoundingClientRect(), dir === 'rtl'))
    follow()
    window.addEventListener('resize', follow)
    return () => window.removeEventListener('resize', follow)
  }, [launcher, dir])
  return place
}
