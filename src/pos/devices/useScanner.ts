import { useEffect, useEffectEvent } from 'react'
import { flushSync } from 'react-dom'
import { noteDeviceResult } from './posDevices'
import { watchScans } from './watchScans'

interface Taker {
  take: (text: string) => void
  isReady: () => boolean
}

/** The screens and dialogs that take scans; the newest comes first. */
const takers: Taker[] = []
/** What was scanned while nobody could take it. */
let waiting: string[] = []
let stopWatching: (() => void) | undefined

function handOver(): void {
  while (waiting.length > 0 && takers.at(-1)?.isReady()) {
    const [text, ...others] = waiting
    waiting = others
    // The next scan has to find what this one changed.
    flushSync(() => takers.at(-1)?.take(text))
  }
}

function join(taker: Taker): () => void {
  takers.push(taker)
  stopWatching ??= watchScans(text => {
    noteDeviceResult('scanner', 'confirmed')
    waiting.push(text)
    handOver()
  })
  return () => {
    takers.splice(takers.indexOf(taker), 1)
    if (takers.length > 0) {
      setTimeout(handOver)
      return
    }
    stopWatching?.()
    stopWatching = undefined
    waiting = []
  }
}

/**
 * Gives a screen what is scanned while it is shown, whatever has the focus: a text for `findScanned`. A dialog that
 * takes scans itself comes before the screen under it. While `ready` is false scans wait, and none is lost.
 */
export function useScanner(onScan: (text: string) => void, ready = true): void {
  const take = useEffectEvent((text: string) => onScan(text))
  const isReady = useEffectEvent(() => ready)

  useEffect(() => join({ take: text => take(text), isReady: () => isReady() }), [])
  useEffect(() => {
    // React changes nothing at once while it is still drawing.
    if (ready) setTimeout(handOver)
  }, [ready])
}
