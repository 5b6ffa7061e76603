/** What a screen shows at once when another one opens it. */
export interface ScreenHint {
  tab?: string
  /** The record to open. */
  openId?: string
  /** Whether the form for a new record opens with it. */
  openForm?: true
  /** The type of request to start, or true for one without a type. */
  newType?: string | true
}

const HINT_EVENT = 'navo:navhint'
const waiting = new Map<string, ScreenHint>()

/**
 * Leaves a hint for a view and tells its screen, if that is open.
 * Whoever changes the view asks `confirmDiscard` before this, so that a refused change leaves no hint behind.
 */
export function setNavHint(view: string, hint: ScreenHint): void {
  waiting.set(view, hint)
  if (typeof window !== 'undefined') window.dispatchEvent(new CustomEvent(HINT_EVENT, { detail: view }))
}

/** The hint that waits for a view. It is read once. */
export function takeNavHint(view: string): ScreenHint | null {
  const hint = waiting.get(view) ?? null
  waiting.delete(view)
  return hint
}

/** The same hint, left for whoever takes it: a screen may be drawn several times before it is shown. */
export const peekNavHint = (view: string): ScreenHint | null => waiting.get(view) ?? null

/** Hands an open screen every new hint for its view. */
export function onNavHint(view: string, take: (hint: ScreenHint) => void): () => void {
  const listener = (event: Event) => {
    if (!(event instanceof CustomEvent) || event.detail !== view) return
    const hint = takeNavHint(view)
    if (hint) take(hint)
  }
  window.addEventListener(HINT_EVENT, listener)
  return () => window.removeEventListener(HINT_EVENT, listener)
}
