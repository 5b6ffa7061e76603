/*
 * Collects what the sales invoice list needs from the shared tables, the workspace and the
 * settings, and passes it on as props. How much is loaded depends on whether the company has many
 * invoices: a short list brings whole tables at once, a long one leaves them out and loads items
 * and prices only when somebody starts to write. One approval right decides between giving money
 * back and asking for it.
 */
import { useCallback, useState } from 'react'
import { useCompanySettings, useCostCentres, useSharedTable } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { useHasMany } from '../foundation/backend/useHasMany'
import { listState } from '../foundation/backend/useTenantTable'
import { serverPageThreshold } from '../foundation/reference/invoicePaging'
import { useStore } from '../foundation/store'
import { useLanguage } from '../foundation/text/language'
import { shownPerson } from '../foundation/text/names'
import { useWorkspace } from '../foundation/workspace'
import { useItems } from '../inventory/useItems'
import { addInvoice, addInvoiceNote } from './posting'
import { returnInstead } from './returns/salesReturnSteps'
import { SalesInvoiceList } from './SalesInvoiceList'
import { usePricedCustomers } from './usePriceLists'

export function InvoicesMount() {
  const { access, actorName, navigation } = useWorkspace()
  const { lang } = useLanguage()
  // The request may be meant for another view, so its timestamp is passed on only when it names
  // the invoices; otherwise the list gets null.
  const { openFormRequest, formOpened } = navigation
  // Years of invoices come in pages, and what their form needs comes with it.
  const long = useHasMany('invoices', serverPageThreshold())
  // Turns true when the form is first needed and isn't set back here, so items and prices stay
  // asked for afterwards.
  const [writing, setWriting] = useState(false)
  const startWriting = useCallback(() => setWriting(true), [])
  // Compared strictly with false, and with true further down: an answer that is neither loads no
  // whole tables and doesn't count as a long list either.
  const invoices = useSharedTable('invoices', long === false)
  const { rows: invoiceNotes } = useSharedTable('invoice_notes', long === false)
  const inventory = useItems(writing || long === false)
  const prices = usePricedCustomers(writing || long === false)
  const settings = useCompanySettings()
  // Used twice with opposite effect: whoever approves for finance can cancel and gets no return
  // request; the others can't cancel and get the request instead.
  const decidesOnRefunds = access.approvals.includes('finance')
  // Only a plan that is exactly true counts; otherwise the salesperson is passed as null.
  const namesSalesperson = useStore(tenantContext, context => context.plan === true)

  useCostCentres()

  return (
    <SalesInvoiceList
      invoices={invoices.rows}
      {...listState(invoices)}
      long={long === true}
      onWrite={startWriting}
      invoiceNotes={invoiceNotes}
      addInvoice={addInvoice}
      addInvoiceNote={addInvoiceNote}
      requestReturn={decidesOnRefunds ? undefined : returnInstead}
      canCancelInvoice={decidesOnRefunds}
      inventory={inventory}
      {...prices}
      salesperson={namesSalesperson ? shownPerson(actorName, lang) : null}
      settings={settings}
      autoOpenForm={openFormRequest?.view === 'invoices' ? openFormRequest.ts : null}
      onAutoOpenHandled={formOpened}
    />
  )
}
