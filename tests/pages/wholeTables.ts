import { supabase } from '../../src/foundation/backend/client'
import { probeColumns } from '../../src/foundation/backend/probes'
import { createTableSource } from '../../src/foundation/backend/tableSource'
import { tenantContext } from '../../src/foundation/backend/tenantContext'

const sources = { invoices: createTableSource('invoices'), inventory: createTableSource('inventory') }

async function signIn(email: string, password: string) {
  const { data } = await supabase.auth.signInWithPassword({ email, password })
  await probeColumns({ settings: 'tenant_id' })
  tenantContext.set({ id: data.user?.id, scoped: true })
}

/** Reads a table whole, or brings it up to date, as a screen does. Gives its rows, and what it cost. */
async function read(table: keyof typeof sources, again = false) {
  const { actions, state, renew } = sources[table]
  performance.clearResourceTimings()
  const started = performance.now()
  await (again ? renew(0) : actions.refresh())
  const ms = performance.now() - started
  const answers = performance.getEntriesByType('resource')
  const bytes = answers.reduce((sum, answer) => sum + Reflect.get(answer, 'encodedBodySize'), 0)
  return { rows: state.get().rows.length, ms, bytes }
}

Object.assign(window, { signIn, read })
