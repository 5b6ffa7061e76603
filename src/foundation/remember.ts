/** For good on this device, or until the tab is closed. */
type Memory = 'device' | 'tab'

const storageOf = (memory: Memory): Storage => (memory === 'tab' ? sessionStorage : localStorage)

/** What the browser remembers under a key; nothing where it keeps no storage. */
export function recall(key: string, memory: Memory = 'device'): string | null {
  try {
    return storageOf(memory).getItem(key)
  } catch {
    return null
  }
}

/** Remembers a text, or forgets it by null. Without storage a choice lasts as long as the page. */
export function remember(key: string, text: string | null, memory: Memory = 'device'): void {
  try {
    if (text === null) storageOf(memory).removeItem(key)
    else storageOf(memory).setItem(key, text)
  } catch {}
}

/** What the browser remembers as JSON; the fallback for nothing, and for a text that is none. */
export function readLocalJson<Value>(key: string, fallback: Value): Value {
  try {
    return JSON.parse(recall(key) ?? '')
  } catch {
    return fallback
  }
}

export const writeLocalJson = (key: string, value: unknown): void => remember(key, JSON.stringify(value))
