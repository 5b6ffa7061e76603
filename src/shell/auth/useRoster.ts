import { useCallback, useEffect, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { readAllPages } from '../../foundation/backend/readAllPages'

/** An employee who can unlock the shared device. */
export type RosterEntry = {
  id: string
  name: string
  job_title: string | null
}

export type Roster = RosterEntry[] | 'loading' | 'failed'

export function useRoster(): { entries: Roster; reload: () => void } {
  const [entries, setEntries] = useState<Roster>('loading')
  const [round, setRound] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each round asks again
  useEffect(() => {
    let current = true
    setEntries('loading')
    readAllPages(async (from, to) => {
      const people = supabase.rpc('staff_gate_roster').range(from, to)
      return (await people.throwOnError().overrideTypes<RosterEntry[], { merge: false }>()).data
    }).then(
      ({ rows }) => current && setEntries(rows),
      () => current && setEntries('failed'),
    )
    return () => {
      current = false
    }
  }, [round])

  return { entries, reload: useCallback(() => setRound(last => last + 1), []) }
}
