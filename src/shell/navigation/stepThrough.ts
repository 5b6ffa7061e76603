import type { KeyboardEvent } from 'react'

/** Up and down lead from a search to what it found, and around through that. */
export function stepThrough(event: KeyboardEvent, found: Iterable<HTMLElement> = []): void {
  const items = [...found]
  if ((event.key !== 'ArrowDown' && event.key !== 'ArrowUp') || items.length === 0) return
  event.preventDefault()
  const at = items.findIndex(item => item.matches(':focus'))
  const next = event.key === 'ArrowDown' ? at + 1 : at < 0 ? -1 : at - 1
  items.at(next % items.length)?.focus()
}
