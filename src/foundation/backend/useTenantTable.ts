import { useEffect, useMemo } from 'react'
import { useStore } from '../store'
import { useOthersRows } from './formWork'
import {
  createTableSource,
  type RecordTable,
  type TableActions,
  type TableOptions,
  type TableSourceHandle,
  type TableState,
} from './tableSource'
import { useFresh } from './useFresh'

export interface TableSource<Name extends RecordTable> extends TableState<Name>, TableActions<Name> {}

type ListSource = Pick<TableSource<RecordTable>, 'loading' | 'connected' | 'capped' | 'refresh'> & { known?: boolean }

/** What a list has to know of its table, so that rows which couldn't be read don't pass for none, nor some for all. */
export const listState = (source: ListSource) => ({
  loading: source.loading,
  capped: source.capped,
  onRetry: source.connected || source.known ? undefined : source.refresh,
})

/**
 * What a screen can't do without and doesn't have yet, as one source whose `refresh` asks again for whatever couldn't be
 * read. Undefined once all of it was read, also if a write fails later.
 */
export function unreadOf(...sources: (ListSource & { known: boolean; exists?: boolean | null })[]) {
  const unread = sources.filter(({ exists, known }) => exists !== false && !known)
  if (unread.length === 0) return
  const failed = unread.filter(({ connected }) => !connected)
  return {
    loading: unread.some(({ loading }) => loading),
    connected: failed.length === 0,
    capped: false,
    refresh: async () => void (await Promise.all(failed.map(({ refresh }) => refresh()))),
  }
}

/** A table of the company for the screen that calls this: all its rows, and the ways to change them. */
export function useTenantTable<Name extends RecordTable>(
  table: Name,
  options: TableOptions<Name> = {},
): TableSource<Name> {
  const { orderBy, ascending, tenantScope, requirePhase } = options
  // The same rows, whichever object names them.
  const wanted = JSON.stringify(options.where)
  const source = useMemo(() => {
    const where = wanted && JSON.parse(wanted)
    return createTableSource(table, { orderBy, ascending, tenantScope, requirePhase, where })
  }, [table, orderBy, ascending, tenantScope, requirePhase, wanted])
  useEffect(() => source.open(), [source])
  useFresh(source.renew)
  return useTable(source)
}

/** What a screen sees of a table, and the ways to change it. */
export function useTable<Name extends RecordTable>({ state, actions }: TableSourceHandle<Name>): TableSource<Name> {
  const current = useStore(state, latest => latest)
  const rows = useOthersRows(current.rows)
  const early = useOthersRows(current.early)
  return useMemo(() => ({ ...current, rows, early, ...actions }), [current, rows, early, actions])
}
