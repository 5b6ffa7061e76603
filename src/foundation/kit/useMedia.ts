import { useSyncExternalStore } from 'react'

/** Whether a media query holds for the window; where nothing is laid out, what is given instead. */
export function useMedia(query: string, unknown = true): boolean {
  return useSyncExternalStore(
    listener => {
      const media = window.matchMedia?.(query)
      media?.addEventListener('change', listener)
      return () => media?.removeEventListener('change', listener)
    },
    () => window.matchMedia?.(query).matches ?? unknown,
  )
}
