import { useKeptTable } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'

// Kept from one visit to the next, because the hub draws its screen anew for every shipment that it opens.
export const shipmentTable = createTableSource('shipments', { requirePhase: 't:shipments' })
export const shipmentCostTable = createTableSource('shipment_costs', { requirePhase: 't:shipment_costs' })

/** The company's shipments, the newest first. Not every installation has them. */
export const useShipments = () => ({ exists: useTableExists('shipments'), ...useKeptTable(shipmentTable) })

export const useShipmentCosts = () => ({
  exists: useTableExists('shipment_costs'),
  ...useKeptTable(shipmentCostTable),
})
