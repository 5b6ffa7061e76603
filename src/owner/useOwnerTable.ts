import { useCallback, useState } from 'react'
import type { Tables } from '../foundation/backend/schema'
import type { RecordTable } from '../foundation/backend/tableSource'
import { useAskedAgain } from '../foundation/backend/useAskedAgain'
import { readWholeTable } from './readWholeTable'

const A_DAY_MS = 24 * 60 * 60 * 1000

/**
 * A table of the operator's own, all its rows. `poll` reads it again that often; without it the caller does after its
 * writes. After a failure the rows stay as they were, and `error` says why; `loading` ends when they were read once.
 */
export function useOwnerTable<Name extends RecordTable>(table: Name, { poll = A_DAY_MS } = {}) {
  const [state, setState] = useState({ rows: [] as Tables[Name][], loading: true, error: '' })
  const reload = useCallback(async () => {
    try {
      setState({ rows: await readWholeTable(table), loading: false, error: '' })
    } catch (error) {
      const reason = error instanceof Error ? error.message : String(error)
      setState(before => ({ ...before, error: reason }))
    }
  }, [table])
  useAskedAgain(reload, poll)
  return { ...state, reload }
}
