import { useCallback, useEffect, useState } from 'react'
import { supabase } from '../../foundation/backend/client'

/** An employee who can unlock the shared device. */
export interface RosterEntry {
  id: string
  name: string
  job_title: string | null
}

const isNamed = (row: { [Field in keyof RosterEntry]: RosterEntry[Field] | null }): row is RosterEntry =>
  row.id !== null && row.name !== null

export type Roster = RosterEntry[] | 'loading' | 'failed'

export function useRoster(): { entries: Roster; reload: () => void } {
  const [entries, setEntries] = useState<Roster>('loading')
  const [round, setRound] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each round asks again
  useEffect(() => {
    let current = true
    setEntries('loading')
    supabase.rpc('staff_gate_roster').then(({ data, error }) => {
      if (current) setEntries(error ? 'failed' : data.filter(isNamed))
    })
    return () => {
      current = false
    }
  }, [round])

  return { entries, reload: useCallback(() => setRound(last => last + 1), []) }
}
