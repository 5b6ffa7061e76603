import { supabase } from '../../src/foundation/backend/client'
import { createTableSource } from '../../src/foundation/backend/tableSource'
import { tenantContext } from '../../src/foundation/backend/tenantContext'

const invoices = createTableSource('invoices')

/** Loads all invoices of a company as a screen does. Gives how many there were and how long it took. */
async function loadInvoices(email: string, password: string) {
  const { data } = await supabase.auth.signInWithPassword({ email, password })
  tenantContext.set({ id: data.user?.id, scoped: true })
  const started = performance.now()
  await invoices.actions.refresh()
  return { rows: invoices.state.get().rows.length, ms: performance.now() - started }
}

Object.assign(window, { loadInvoices })
