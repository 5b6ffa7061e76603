import { useEffect, useState } from 'react'
import { useStore } from '../store'
import { probeColumns } from './probes'
import type { TableName, Tables } from './schema'
import { tenantContext } from './tenantContext'

/** Whether a table has a column that a later migration brought; null until the database was asked. */
export function useColumnProbe<Name extends TableName>(table: Name, column: keyof Tables[Name] & string) {
  const tenant = useStore(tenantContext, ({ id, scoped }) => (scoped === true ? id : null))
  const [answer, setAnswer] = useState<{ tenant: string; exists: boolean }>()

  useEffect(() => {
    if (!tenant) return
    let wanted = true
    probeColumns({ [table]: column }).then(exists => wanted && setAnswer({ tenant, exists: exists === true }))
    return () => {
      wanted = false
    }
  }, [tenant, table, column])

  return answer && answer.tenant === tenant ? answer.exists : null
}
