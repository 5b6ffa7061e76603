import { useState } from 'react'

/**
 * A value or, while there is none, the last that there was: what a screen goes on showing until the next answer is
 * there. The caller memoises it.
 */
export function useKept<Value>(value: Value | null): Value | null {
  const [kept, setKept] = useState(value)
  if (value !== null && value !== kept) setKept(() => value)
  return value ?? kept
}
