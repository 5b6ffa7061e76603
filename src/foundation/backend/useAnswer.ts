import { useEffect, useEffectEvent, useState } from 'react'

/**
 * What a question was answered with: undefined until then, and never what came of an earlier one. It is asked once, and
 * undefined asks nothing. A record that is made anew at each drawing would be asked about without end, so an id stands for it.
 */
export function useAnswer<Question extends string | number | File, Answer>(
  question: Question | undefined,
  ask: (question: Question) => PromiseLike<Answer>,
): Answer | undefined {
  const [known, setKnown] = useState<{ question: Question; answer: Answer }>()
  const askNow = useEffectEvent(ask)
  useEffect(() => {
    if (question === undefined) return
    let latest = true
    askNow(question).then(answer => latest && setKnown({ question, answer }))
    return () => {
      latest = false
    }
  }, [question])
  return known && known.question === question ? known.answer : undefined
}
