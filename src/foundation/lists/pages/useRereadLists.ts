import { useReducer } from 'react'
import { thenShow } from '../../backend/lostAnswers'

/** Takes the steps of a screen, and counts them, so that its lists are read again after each. */
export function useRereadLists() {
  const [version, renew] = useReducer((count: number) => count + 1, 0)
  const take = <Answer>(step: Promise<Answer>): Promise<Answer> => thenShow(step, renew)
  return { version, take }
}
