/*
 * A page with one table of customers, for tests that drive the table hook in a browser. It signs
 * up a user on loading and passes the id on to the tenant context and the probes. It then shows
 * the rows, the state of the connection and buttons to add and reload.
 */
import { useEffect, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { supabase } from '../../src/foundation/backend/client'
import { useFeatureProbes } from '../../src/foundation/backend/probes'
import { tenantContext } from '../../src/foundation/backend/tenantContext'
import { useTenantTable } from '../../src/foundation/backend/useTenantTable'
import { ToastHost } from '../../src/foundation/kit/notices/ToastHost'
import { installLatinDigits } from '../../src/foundation/text/latinDigits'

/** The smallest screen over a table: what every screen of the product does with its rows. */
function Customers() {
  const [userId, setUserId] = useState<string | null>(null)
  const [name, setName] = useState('')
  // Gets null until the sign-up has answered, and the user's id from then on.
  useFeatureProbes(userId)
  const { rows, loading, connected, insertRow, refresh } = useTenantTable('customers')

  useEffect(() => {
    supabase.auth.signUp({ email: 'owner@company.test', password: 'correct horse' }).then(({ data }) => {
      // The context is set before the state, so the render that setUserId causes already finds the
      // company. Without a user in the answer, the context gets no id and userId stays null.
      tenantContext.set({ id: data.user?.id })
      setUserId(data.user?.id ?? null)
    })
  }, [])

  return (
    <>
      <ToastHost />
      <input data-testid="name" value={name} onChange={event => setName(event.target.value)} />
      <button type="button" data-testid="add" onClick={() => insertRow({ name })} />
      <button type="button" data-testid="refresh" onClick={refresh} />
      <output data-testid="state">{loading ? 'loading' : connected ? 'connected' : 'disconnected'}</output>
      <ul>
        {rows.map(row => (
          <li key={row.id}>{row.name}</li>
        ))}
      </ul>
    </>
  )
}

installLatinDigits()
createRoot(document.body).render(<Customers />)
