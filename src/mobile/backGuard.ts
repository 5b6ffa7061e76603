import { useEffect, useEffectEvent } from 'react'

const guards: (() => boolean)[] = []

/** Whether a part of the open screen took the phone's back button for itself. */
export const isBackTaken = (): boolean => guards.toReversed().some(guard => guard())

/** Lets a screen answer the phone's back button first: to go back within itself, or to ask before something is lost. */
export function useBackGuard(guard: () => boolean): void {
  const answer = useEffectEvent(guard)
  useEffect(() => {
    const own = () => answer()
    guards.push(own)
    return () => void guards.splice(guards.indexOf(own), 1)
  }, [])
}
