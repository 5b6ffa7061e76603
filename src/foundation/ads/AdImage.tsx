import { type CSSProperties, useEffect } from 'react'
import { createStore, useStore } from '../store'
import { detectLogoZoom } from './imageZoom'

/** The zoom found for each address, for the page's life. */
const detectedZooms = createStore<Record<string, number>>({})
const asked = new Set<string>()

/** The zoom that was set by hand, else the one that crops the picture's transparent margin. */
function useEffectiveImageZoom(src: string, manual: number): number {
  const detected = useStore(detectedZooms, zooms => zooms[src] ?? 1)
  useEffect(() => {
    if (manual || asked.has(src)) return
    asked.add(src)
    detectLogoZoom(src).then(zoom => detectedZooms.set({ [src]: zoom }))
  }, [src, manual])
  return manual || detected
}

/** A picture of a design. Whoever holds it clips what the zoom moves outside. */
export function AdImage({ src, zoom, className = '' }: { src: string; zoom: number; className?: string }) {
  const scale = useEffectiveImageZoom(src, zoom)
  const style: CSSProperties | undefined = scale > 1 ? { scale } : undefined
  return <img src={src} alt="" draggable={false} className={`block select-none ${className}`} style={style} />
}
