import { useCallback, useEffect, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { readAllRows } from '../../foundation/backend/readAllRows'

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
    readAllRows<RosterEntry>(() => supabase.rpc('staff_gate_roster')).then(
      ({ rows }) => current && setEntries(rows),
      () => current && setEntries('failed'),
    )
    return () => {
      current = false
    }
  }, [round])

  return { entries, reload: useCallback(() => setRound(last => last + 1), []) }
}
