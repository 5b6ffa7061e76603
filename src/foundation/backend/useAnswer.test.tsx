import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useAnswer } from './useAnswer'

test('an answer belongs to its question alone, whenever it comes', async () => {
  const answers: Record<string, (answer: string) => void> = {}
  const asked: string[] = []
  const { result, rerender, unmount } = renderHook(
    (question: string | undefined) =>
      useAnswer(question, wanted => {
        asked.push(wanted)
        return new Promise<string>(done => {
          answers[wanted] = done
        })
      }),
    { initialProps: 'a' },
  )
  rerender('a')
  rerender('b')
  await act(async () => answers.b('of b'))
  expect(result.current).toBe('of b')
  await act(async () => answers.a('of a'))
  expect(result.current).toBe('of b')

  rerender(undefined)
  expect(result.current).toBeUndefined()
  rerender('a')
  expect(result.current).toBeUndefined()
  await act(async () => answers.a('of a'))
  expect(result.current).toBe('of a')
  expect(asked).toEqual(['a', 'b', 'a'])
  unmount()
})
