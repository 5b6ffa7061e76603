import { useReducer } from 'react'
import { thenShow } from '../../backend/lostAnswers'

/** Takes the steps of a screen, and counts them, so that its lists are read again after each, and what `also` asks for. */
export function useRereadLists(also?: () => void) {
  const [version, renew] = useReducer((count: number) => count + 1, 0)
  const take = <Answer>(step: Promise<Answer>): Promise<Answer> =>
    thenShow(step, () => {
      renew()
      also?.()
    })
  return { version, take }
}
