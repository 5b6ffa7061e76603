import { tenantContext } from '../../foundation/backend/tenantContext'
import { useStore } from '../../foundation/store'

/** Whether the database keeps the details of positions, which came with the staff directory. */
export const useExtendedVacancies = (): boolean => useStore(tenantContext, ({ p5b }) => p5b !== false)
