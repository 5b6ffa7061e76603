/*
 * Loads the one employees row behind a staff login and returns it as a list, empty until the row
 * is there. useFresh is given renew, which queries only when the last request is at least
 * olderThanMs old and both the staff id and the company are known.
 */
import { useCallback, useRef, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { columnsOf } from '../../foundation/backend/probes'
import type { Employee } from '../../foundation/backend/schema'
import { readyTenant, tenantContext } from '../../foundation/backend/tenantContext'
import { useFresh } from '../../foundation/backend/useFresh'
import { useStore } from '../../foundation/store'

const NOBODY: Employee[] = []

/** The entry of whoever has a sign-in of his own: alone, because the register can hold thousands. */
export function useOwnEmployee(staffId: string | null): Employee[] {
  const company = useStore(tenantContext, () => readyTenant())
  const [found, setFound] = useState(NOBODY)
  // Minus infinity makes the first request infinitely overdue, so any finite age limit lets it
  // through.
  const askedAt = useRef(Number.NEGATIVE_INFINITY)

  const renew = useCallback(
    async (olderThanMs: number) => {
      if (!staffId || !company || performance.now() - askedAt.current < olderThanMs) return
      askedAt.current = performance.now()
      // Leaves the photo out when the column names are known; without them '*' asks for all
      // columns.
      const columns = (await columnsOf('employees'))?.filter(name => name !== 'photo').join(',') ?? '*'
      const { data } = await supabase
        .from('employees')
        .select(columns)
        .match({ id: staffId, tenant_id: company })
        .overrideTypes<Employee[], { merge: false }>()
      // A failed query brings null, and the entry found earlier stays.
      if (data) setFound(data)
    },
    [staffId, company],
  )
  useFresh(renew)
  // After a change of staffId, found may still hold the previous person until the new answer
  // comes; the id test hides that row. NOBODY is one constant, so callers see the same empty array
  // on each render.
  return found.some(({ id }) => id === staffId) ? found : NOBODY
}
