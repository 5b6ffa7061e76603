import { useEffect, useEffectEvent, useState } from 'react'
import { todayISO } from '../text/dates'
import { isControl } from './controls'

const LOOK_EVERY_MS = 30_000

/**
 * Tells when another day has begun, as long as nobody has done anything since this was opened: a form that stayed open
 * overnight is for the next morning. Whoever has only gone into a field has done nothing yet.
 */
export function useNewDay(onNewDay: () => void): void {
  const begin = useEffectEvent(onNewDay)
  useEffect(() => {
    let day = todayISO()
    const look = () => {
      if (todayISO() === day) return
      day = todayISO()
      begin()
    }
    const touch = ({ type, target }: Event) => {
      if (type !== 'click' || !isControl(target) || !/^text|^search/.test(target.type)) stop()
    }
    const timer = setInterval(look, LOOK_EVERY_MS)
    const touches = ['keydown', 'input', 'change', 'click'] as const
    for (const event of touches) window.addEventListener(event, touch, true)
    window.addEventListener('focus', look)
    document.addEventListener('visibilitychange', look)
    function stop() {
      clearInterval(timer)
      for (const event of touches) window.removeEventListener(event, touch, true)
      window.removeEventListener('focus', look)
      document.removeEventListener('visibilitychange', look)
    }
    return stop
  }, [])
}

/** The day of something new, which is today until another one is chosen. */
export function useDayOfForm(): [string, (day: string) => void] {
  const [day, setDay] = useState(todayISO)
  useNewDay(() => setDay(todayISO()))
  return [day, setDay]
}
