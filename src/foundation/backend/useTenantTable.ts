import { useEffect, useMemo } from 'react'
import { useStore } from '../store'
import { createTableSource, type TableActions, type TableOptions, type TableState, type TenantRow } from './tableSource'

export interface TableSource<Row> extends TableState<Row>, TableActions<Row> {}

/** A table of the company for the screen that calls this: all its rows, and the ways to change them. */
export function useTenantTable<Row extends TenantRow>(table: string, options: TableOptions = {}): TableSource<Row> {
  const { orderBy, ascending, tenantScope, requirePhase } = options
  const source = useMemo(
    () => createTableSource<Row>(table, { orderBy, ascending, tenantScope, requirePhase }),
    [table, orderBy, ascending, tenantScope, requirePhase],
  )
  useEffect(() => source.open(), [source])
  const state = useStore(source.state, current => current)
  return useMemo(() => ({ ...state, ...source.actions }), [state, source])
}
