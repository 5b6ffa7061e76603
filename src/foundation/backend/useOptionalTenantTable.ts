import { useEffect, useMemo } from 'react'
import { useStore } from '../store'
import { probeColumns } from './probes'
import type { RecordTable, TableOptions } from './tableSource'
import { tenantContext } from './tenantContext'
import { type TableSource, useTenantTable } from './useTenantTable'

export interface OptionalTableSource<Name extends RecordTable> extends TableSource<Name> {
  /** Null until the database was asked; false when it lacks the table, and the screen says so. */
  exists: boolean | null
}

/** Whether the database has a table that not every installation has; null until it was asked. */
export const useTableExists = (table: string, column = 'tenant_id'): boolean | null => useTablesExist([table], column)

/** The same for several that are of use only together. */
export function useTablesExist(tables: readonly string[], column = 'tenant_id'): boolean | null {
  const tenant = useStore(tenantContext, ({ id, scoped }) => (scoped === true ? id : null))
  const known = useStore(tenantContext, ({ opt }) => {
    if (tables.some(table => opt[table] === false)) return false
    return tables.every(table => opt[table]) || null
  })

  const names = tables.join()
  useEffect(() => {
    if (!tenant) return
    let wanted = true
    for (const table of names.split(',')) {
      probeColumns({ [table]: column }).then(answer => {
        if (!wanted) return
        const { opt } = tenantContext.get()
        // Without any answer the load goes ahead, and tells the user what is wrong.
        tenantContext.set({ opt: { ...opt, [table]: answer ?? opt[table] ?? true } })
      })
    }
    return () => {
      wanted = false
    }
  }, [tenant, names, column])

  return tenant ? known : null
}

/** Such a table. It is read once it is known to be there. */
export function useOptionalTenantTable<Name extends RecordTable>(
  table: Name,
  options: Omit<TableOptions<Name>, 'requirePhase'> = {},
): OptionalTableSource<Name> {
  const exists = useTableExists(table, options.tenantScope === false ? 'id' : 'tenant_id')
  const source = useTenantTable(table, { ...options, requirePhase: `t:${table}` })
  return useMemo(() => ({ ...source, exists }), [source, exists])
}
