import { useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { beginStep } from '../kit/meantPress'

/**
 * Takes one step at a time. Disabled meanwhile, its button loses the focus, and has it back afterwards.
 */
export function useStep() {
  const [busy, setBusy] = useState(false)
  const button = useRef<HTMLButtonElement>(null)

  async function take<Result>(step: Promise<Result>): Promise<Result> {
    const end = beginStep()
    setBusy(true)
    try {
      return await step
    } finally {
      flushSync(() => setBusy(false))
      end()
      if (document.activeElement === document.body) button.current?.focus()
    }
  }
  return { busy, button, take }
}
