import { useEffect, useEffectEvent } from 'react'

/** Whether Ctrl or Cmd was pressed with a letter and nothing else, also while the keyboard writes Arabic. */
export function isShortcut(event: KeyboardEvent, letter: string): boolean {
  const { ctrlKey, metaKey, shiftKey, altKey, key, code } = event
  if (!(ctrlKey || metaKey) || shiftKey || altKey) return false
  return /^[a-z]$/i.test(key) ? key.toLowerCase() === letter : code === `Key${letter.toUpperCase()}`
}

/** Does something whenever Ctrl or Cmd is pressed with a letter, in place of what the browser would do. */
export function useShortcut(letter: string, act: () => void): void {
  const onShortcut = useEffectEvent(act)
  useEffect(() => {
    function onKey(event: KeyboardEvent) {
      if (!isShortcut(event, letter)) return
      event.preventDefault()
      onShortcut()
    }
    window.addEventListener('keydown', onKey)
    return () => window.removeEventListener('keydown', onKey)
  }, [letter])
}
