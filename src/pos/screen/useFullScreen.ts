import { useEffect, useState } from 'react'

declare global {
  interface Navigator {
    /** Only some browsers have it. */
    keyboard?: { lock?: (keys: string[]) => Promise<void> }
  }
}

/** The whole page, because dialogs stand beside the till in it. */
async function enter(): Promise<void> {
  try {
    await document.documentElement.requestFullscreen()
    // Escape closes dialogs. Held down, it still leaves full screen.
    await navigator.keyboard?.lock?.(['Escape'])
  } catch {}
}

const leave = (): void => {
  if (document.fullscreenElement) document.exitFullscreen().catch(() => {})
}

/** Shows the page without the browser around it, until its screen is left. Browsers may refuse. */
export function useFullScreen() {
  const [isFull, setFull] = useState(false)
  useEffect(() => {
    const follow = () => setFull(Boolean(document.fullscreenElement))
    document.addEventListener('fullscreenchange', follow)
    return () => {
      document.removeEventListener('fullscreenchange', follow)
      leave()
    }
  }, [])
  return { isFull, enter, leave }
}
export type FullScreen = ReturnType<typeof useFullScreen>
