import { useReducer } from 'react'

/** Takes the steps of a screen, and counts them, so that its lists are read again after each. */
export function useRereadLists() {
  const [version, renew] = useReducer((count: number) => count + 1, 0)
  async function take<Answer>(step: Promise<Answer>): Promise<Answer> {
    const answer = await step
    // Also after a refusal: somebody else may have been first.
    renew()
    return answer
  }
  return { version, take }
}
