import { useCompanySettings, useCostCentres, useSharedTable } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { listState } from '../foundation/backend/useTenantTable'
import { useStore } from '../foundation/store'
import { useWorkspace } from '../foundation/workspace'
import { addInvoice, addInvoiceNote } from './posting'
import { returnInstead } from './returns/salesReturnSteps'
import { SalesInvoiceList } from './SalesInvoiceList'

export function InvoicesMount() {
  const { access, actorName, navigation } = useWorkspace()
  const { openFormRequest, formOpened } = navigation
  const invoices = useSharedTable('invoices')
  const { rows: invoiceNotes } = useSharedTable('invoice_notes')
  const { rows: customers } = useSharedTable('customers')
  const { rows: inventory } = useSharedTable('inventory')
  const { rows: priceLists } = useSharedTable('price_lists')
  const settings = useCompanySettings()
  const decidesOnRefunds = access.approvals.includes('finance')
  const namesSalesperson = useStore(tenantContext, context => context.plan === true)

  useCostCentres()

  return (
    <SalesInvoiceList
      invoices={invoices.rows}
      {...listState(invoices)}
      invoiceNotes={invoiceNotes}
      addInvoice={addInvoice}
      addInvoiceNote={addInvoiceNote}
      requestReturn={decidesOnRefunds ? undefined : returnInstead}
      canCancelInvoice={decidesOnRefunds}
      customers={customers}
      inventory={inventory}
      priceLists={priceLists}
      salesperson={namesSalesperson ? actorName : null}
      settings={settings}
      autoOpenForm={openFormRequest?.view === 'invoices' ? openFormRequest.ts : null}
      onAutoOpenHandled={formOpened}
    />
  )
}
