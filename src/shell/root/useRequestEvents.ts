/*
 * Fetches the company's unprocessed domain events and delivers them over a bus private to this
 * hook to the HR, inventory and finance listeners. Each listener reports what it handled through
 * notify, which collects request numbers by module in a ref. When the run ends, one toast tells
 * them all and the collection is emptied. The listening effect must stay above the delivering one:
 * React runs effects in order, so the listeners are in place before the first event goes out.
 */
import { useEffect, useRef, useState } from 'react'
import { onFinanceRequestApproved } from '../../accounting/financeRequests'
import { supabase } from '../../foundation/backend/client'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { showToast } from '../../foundation/kit/notices/toasts'
import { useStore } from '../../foundation/store'
import { storedLang } from '../../foundation/text/language'
import { onHrRequestApproved } from '../../hr/hrRequests'
import { onInventoryRequestApproved } from '../../inventory/inventoryListener'
import { type ApprovedRequest, approvedText } from '../../requests/approvedRequests'
import { deliverDomainEvents } from '../../requests/deliverDomainEvents'
import { createEventBus, type EventBus } from '../../requests/eventBus'
import { requestsVersion } from '../../requests/requestActions'

/** What waited longer than that is told in the lists of each department anyway. */
const AT_ONCE = 20

/** Tells the modules of this page which requests were approved: at its start, and after each write to a request. */
export function useRequestEvents(actorName: string): void {
  const [bus] = useState(() => createEventBus<ApprovedRequest>())
  // Null unless req is exactly true, and without a company nothing is fetched.
  const company = useStore(tenantContext, context => (context.req === true ? context.id : null))
  const writes = useStore(requestsVersion, version => version.writes)
  // A ref, because the effect must see the current value at once and setting it should not cause a
  // render.
  const running = useRef(false)
  const heard = useRef(new Map<string, string[]>())

  useEffect(() => {
    // Numbers '12' and '15' reported for the same module become one entry, ['12', '15'].
    const notify = ({ number, module }: { number: string; module: string }) =>
      heard.current.set(module, [...(heard.current.get(module) ?? []), number])
    const stops = [onHrRequestApproved, onInventoryRequestApproved, onFinanceRequestApproved].map(listen =>
      listen(bus, { notify }),
    )
    return () => {
      for (const stop of stops) stop()
    }
  }, [bus])

  // biome-ignore lint/correctness/useExhaustiveDependencies: a write can have approved something
  useEffect(() => {
    if (!company || running.current) return
    running.current = true
    // finally also runs after a failed delivery, so the flag is released and whatever was heard
    // before the failure is still told.
    deliverNew(company, bus, actorName).finally(() => {
      running.current = false
      if (heard.current.size > 0) showToast(`✅ ${approvedText(heard.current, storedLang())}`, 'success')
      heard.current.clear()
    })
  }, [company, bus, actorName, writes])
}

async function deliverNew(company: string, bus: EventBus<ApprovedRequest>, actorName: string): Promise<void> {
  // With 30 open events a run takes the 20 newest and leaves the other ten open. A failed query
  // gives null, which is delivered as an empty list.
  const { data } = await supabase
    .from('domain_events')
    .select()
    .eq('tenant_id', company)
    .is('processed_at', null)
    .order('created_at', { ascending: false })
    .limit(AT_ONCE)
  // The update repeats the test for an empty processed_at, so an event that another page has
  // marked in the meantime keeps its first time and name.
  await deliverDomainEvents(data ?? [], bus, async ({ id }) =>
    supabase
      .from('domain_events')
      .update({ processed_at: new Date().toISOString(), processed_by: actorName })
      .eq('id', id)
      .is('processed_at', null),
  )
}
