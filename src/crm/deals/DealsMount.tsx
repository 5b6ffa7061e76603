/*
 * Connects the board of deals to the shared table, the register of customers and the tenant's
 * context. Adding and changing go straight to the table's own functions, while noting a contact
 * runs a procedure of the database inside changeRow.
 */
import type { ComponentProps } from 'react'
import { supabase } from '../../foundation/backend/client'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { listState } from '../../foundation/backend/useTenantTable'
import { useRegister } from '../../foundation/records/useRegister'
import { useStore } from '../../foundation/store'
import { DealsBoard } from './DealsBoard'

type DealsMountProps = Pick<ComponentProps<typeof DealsBoard>, 'adding' | 'onAdding'>

export function DealsMount(props: DealsMountProps) {
  const deals = useSharedTable('crm_deals')
  const customers = useRegister('customers')
  // Anything but true, such as a value not known yet, counts as a database without outcomes.
  const withOutcome = useStore(tenantContext, ({ p5a }) => p5a) === true
  return (
    <DealsBoard
      {...props}
      deals={deals.rows}
      {...listState(deals)}
      customers={customers}
      withOutcome={withOutcome}
      addDeal={deals.insertRow}
      updateDeal={deals.updateRow}
      logInteraction={({ id }, interaction, followUp) =>
        deals.changeRow(async () => {
          const { data, error } = await supabase.rpc('log_deal_interaction', {
            p_deal: id,
            p_interaction: interaction,
            p_follow_up: followUp,
          })
          // supabase answers errors instead of throwing them, so this is what lets changeRow see
          // the failure.
          if (error) throw error
          return data
        })
      }
    />
  )
}
