import { useSyncExternalStore } from 'react'

/** Whether a media query holds for the window; where nothing is laid out, it does. */
export function useMedia(query: string): boolean {
  return useSyncExternalStore(
    listener => {
      const media = window.matchMedia?.(query)
      media?.addEventListener('change', listener)
      return () => media?.removeEventListener('change', listener)
    },
    () => window.matchMedia?.(query).matches ?? true,
  )
}
