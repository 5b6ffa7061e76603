import { useState } from 'react'
import { flushSync } from 'react-dom'
import { beginStep } from '../kit/presses/meantPress'

/** Takes one step at a time. */
export function useStep() {
  const [busy, setBusy] = useState(false)

  async function take<Result>(step: Promise<Result>): Promise<Result> {
    const end = beginStep()
    setBusy(true)
    try {
      return await step
    } finally {
      flushSync(() => setBusy(false))
      end()
    }
  }
  return { busy, take }
}
