import type { PostgrestError } from '@supabase/supabase-js'
import { useCallback, useState } from 'react'
import { answersInOrder } from '../foundation/backend/answersInOrder'
import { supabase } from '../foundation/backend/client'
import type { Procedures } from '../foundation/backend/schema'
import { useFresh } from '../foundation/backend/useFresh'

/**
 * What a procedure works out for the operator; null until the first answer. It is worked out again when its screen opens,
 * or the page comes back to the front. Without arguments nothing is asked.
 */
export function useOperatorFigures<Name extends keyof Procedures>(
  procedure: Name,
  args: Procedures[Name]['Args'] | null,
) {
  type Figures = Procedures[Name]['Returns']
  const [answers, setAnswers] = useState<Record<string, { figures: Figures | null; error: PostgrestError | null }>>({})
  const [order] = useState(answersInOrder)
  const sent = JSON.stringify(args)

  const ask = useCallback(async () => {
    const asked = JSON.parse(sent)
    if (!asked) return
    const counts = order.ask()
    const { data, error } = await supabase.rpc(procedure, asked)
    if (!counts(error !== null)) return
    setAnswers(known => ({
      ...known,
      [sent]: { figures: (data as Figures | null) ?? known[sent]?.figures ?? null, error },
    }))
  }, [procedure, sent, order])
  useFresh(ask)

  const { figures = null, error = null } = answers[sent] ?? {}
  return { figures, error, reload: ask, onRetry: error && figures === null ? ask : undefined }
}
