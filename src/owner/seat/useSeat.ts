import { useCallback, useState } from 'react'
import { answersInOrder } from '../../foundation/backend/answersInOrder'
import { supabase } from '../../foundation/backend/client'
import { useAskedAgain } from '../../foundation/backend/useAskedAgain'

const ASKED_EVERY_MS = 20_000

/** Whether the signed-in user operates the service. It is asked again while the page is open, because a seat can go. */
export function useSeat(userId: string | null) {
  const [known, setKnown] = useState<{ userId: string; holds: boolean } | null>(null)
  const [answers] = useState(answersInOrder)

  const ask = useCallback(async () => {
    if (!userId) return
    const counts = answers.ask()
    const { data, error } = await supabase.rpc('is_platform_owner')
    if (!counts(error !== null)) return
    // A network that fails takes nobody's seat, and tells nobody that he has none.
    if (!error) setKnown({ userId, holds: data === true })
  }, [userId, answers])
  useAskedAgain(userId ? ask : null, ASKED_EVERY_MS)

  const seat: 'unknown' | 'held' | 'none' = known?.userId !== userId ? 'unknown' : known?.holds ? 'held' : 'none'
  return { seat, checkSeat: ask }
}
