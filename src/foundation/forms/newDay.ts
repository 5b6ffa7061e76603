import { useEffect, useEffectEvent, useState } from 'react'
import { todayISO } from '../text/dates'
import { isControl } from './controls'

const LOOK_EVERY_MS = 30_000

type OnNewDay = (day: string, before: string) => void

/** Tells when another day has begun, until the returned function is called. */
function watchDay(onNewDay: OnNewDay): () => void {
  let day = todayISO()
  const look = () => {
    const before = day
    day = todayISO()
    if (day !== before) onNewDay(day, before)
  }
  const timer = setInterval(look, LOOK_EVERY_MS)
  window.addEventListener('focus', look)
  document.addEventListener('visibilitychange', look)
  return () => {
    clearInterval(timer)
    window.removeEventListener('focus', look)
    document.removeEventListener('visibilitychange', look)
  }
}

/** Today, also for whoever leaves the page open overnight. */
export function useToday(): string {
  const [day, setDay] = useState(todayISO)
  useEffect(() => watchDay(setDay), [])
  return day
}

const TOUCHES = ['keydown', 'input', 'change', 'click', 'drop'] as const

/** Whoever has only gone into a field, or locked the screen by its keys, has done nothing yet. */
const isIdle = (event: Event) =>
  event instanceof KeyboardEvent
    ? ['Alt', 'Control', 'Meta', 'Shift'].includes(event.key)
    : event.type === 'click' && isControl(event.target) && /^text|^search/.test(event.target.type)

/**
 * Tells when another day has begun, as long as nobody has done anything since this was opened: a form that stayed open
 * overnight is for the next morning.
 */
export function useNewDay(onNewDay: OnNewDay): void {
  const begin = useEffectEvent(onNewDay)
  useEffect(() => {
    const unwatch = watchDay((day, before) => begin(day, before))
    const touch = (event: Event) => {
      if (!isIdle(event)) stop()
    }
    for (const event of TOUCHES) window.addEventListener(event, touch, true)
    function stop() {
      unwatch()
      for (const event of TOUCHES) window.removeEventListener(event, touch, true)
    }
    return stop
  }, [])
}

/** The day of something new, which is today until another one is chosen. */
export function useDayOfForm(): [string, (day: string) => void] {
  const [day, setDay] = useState(todayISO)
  useNewDay(setDay)
  return [day, setDay]
}
