/*
 * Reads the employees offered at the shared device's gate. A failed read becomes the value
 * 'failed' instead of an exception, so a screen has one value to look at.
 */
import { useCallback, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { readAllRows } from '../../foundation/backend/readAllRows'
import { useAnswer } from '../../foundation/backend/useAnswer'

/** An employee who can unlock the shared device. */
export type RosterEntry = {
  id: string
  name: string
  job_title: string | null
  employee_code?: string | null
}

export type Roster = RosterEntry[] | 'loading' | 'failed'

async function readRoster(): Promise<Roster> {
  try {
    return (await readAllRows<RosterEntry>(() => supabase.rpc('staff_gate_roster'))).rows
  } catch {
    return 'failed'
  }
}

export function useRoster(): { entries: Roster; reload: () => void } {
  const [round, setRound] = useState(0)
  // A new round asks for a new read; until an answer is there the roster counts as loading.
  const entries = useAnswer(round, readRoster) ?? 'loading'
  return { entries, reload: useCallback(() => setRound(last => last + 1), []) }
}
