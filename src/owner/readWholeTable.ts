import type { SupabaseClient } from '@supabase/supabase-js'
import { supabase } from '../foundation/backend/client'
import type { Tables } from '../foundation/backend/schema'
import type { RecordTable } from '../foundation/backend/tableSource'

/** More rows than that the service gives to no question. */
const PAGE_ROWS = 1000

/** Every row of a table, in the order of their ids; fails when any can't be read, so that no sum misses some. */
export async function readWholeTable<Name extends RecordTable>(table: Name): Promise<Tables[Name][]> {
  const backend: SupabaseClient = supabase
  const rows: Tables[Name][] = []
  for (;;) {
    // Each page begins behind the last row, so that none is left out when others are deleted meanwhile.
    let next = backend.from(table).select().order('id').limit(PAGE_ROWS)
    if (rows.length) next = next.gt('id', rows.at(-1)?.id)
    const { data } = await next.overrideTypes<Tables[Name][], { merge: false }>().throwOnError()
    rows.push(...data)
    if (data.length < PAGE_ROWS) return rows
  }
}
