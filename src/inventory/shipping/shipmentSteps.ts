import { supabase } from '../../foundation/backend/client'
import type { NewRow, Shipment, ShipmentCost } from '../../foundation/backend/schema'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { shipmentCostTable, shipmentTable } from './shipmentTables'
import type { ShipmentDoc, ShipmentStatus } from './shippingRules'

export type NewShipment = Omit<NewRow<'shipments'>, 'status' | 'events' | 'docs'>

/**
 * What can be done with shipments. The server holds the rules, and notes each step once. All answer null or false when
 * nothing was done, which the user was told.
 */
export const shipmentSteps = {
  saveShipment: (shipment: NewShipment): Promise<Shipment | null> =>
    shipmentTable.actions.insertRow(shipment, async row => {
      const { data, error } = await supabase.rpc('save_shipment', { p_shipment: row })
      if (error) throw error
      return data
    }),

  /** Moves it on its way, or cancels it. `declaration` is the number that customs gave, where there is a new one. */
  async advanceShipment(
    { id }: Shipment,
    status: ShipmentStatus,
    { declaration, user }: { declaration: string; user: string },
  ): Promise<Shipment | null> {
    const moved = await shipmentTable.actions.changeRow(async () => {
      const { data, error } = await supabase.rpc('advance_shipment', {
        p_id: id,
        p_status: status,
        p_declaration: declaration,
        p_by: user,
      })
      if (error) throw error
      return data
    })
    if (moved) tellSaved(moved.number)
    return moved
  },

  tickDocument: ({ id }: Shipment, document: ShipmentDoc, inHand: boolean): Promise<Shipment | null> =>
    shipmentTable.actions.changeRow(async () => {
      const { data, error } = await supabase.rpc('tick_shipment_document', {
        p_id: id,
        p_document: document,
        p_in_hand: inHand,
      })
      if (error) throw error
      return data
    }),

  addCost: (cost: NewRow<'shipment_costs'>): Promise<ShipmentCost | null> =>
    shipmentCostTable.actions.insertRow(cost, async row => {
      const { data, error } = await supabase.rpc('save_shipment_cost', { p_cost: row })
      if (error) throw error
      return data
    }),

  setCostPaid: ({ id }: ShipmentCost, paid: boolean): Promise<boolean> =>
    shipmentCostTable.actions.updateRow(id, { paid }),

  removeCost: ({ id }: ShipmentCost): Promise<boolean> => shipmentCostTable.actions.deleteRow(id),
}

export type ShipmentSteps = typeof shipmentSteps
