import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'

/**
 * Takes one step at a time. Disabled meanwhile, its button loses the focus, and has it back afterwards.
 */
export function useStep() {
  const [busy, setBusy] = useState(false)
  const button = useRef<HTMLButtonElement>(null)

  async function take<Result>(step: Promise<Result>): Promise<Result> {
    setBusy(true)
    try {
      return await step
    } finally {
      flushSync(() => setBusy(false))
      if (document.activeElement === document.body) button.current?.focus()
    }
  }
  return { busy, button, take }
}
