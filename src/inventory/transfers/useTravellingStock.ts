import { useMemo } from 'react'
import { useServerPage } from '../../foundation/backend/serverPages'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useStore } from '../../foundation/store'
import { readInTransit } from './transferSteps'
import { travellingStock } from './transfers'

const ALL = {}

/** What is on its way between branches, from whichever year, and how much of each item. Another `version` asks again. */
export function useTravellingStock(version: unknown, ready = true) {
  const confirms = useStore(tenantContext, ({ trf }) => trf)
  const { rows } = useServerPage(readInTransit, ALL, { size: 1000, enabled: confirms === true && ready, version })
  return { inTransit: rows, travelling: useMemo(() => travellingStock(rows), [rows]) }
}
