/*
 * Draws home from the workspace: company figures for an administrator, then the user's own
 * requests. The figures sit in a component of their own, so its table hooks run only while an
 * administrator is looking. Both parts read requests through useRequestsData and leave home
 * through the workspace's navigation.
 */
import { useMemo } from 'react'
import { tenantContext } from '../../../foundation/backend/tenantContext'
import { useStore } from '../../../foundation/store'
import { debtAging } from '../../../reports/debtAging'
import { MyRequestsTracker, TrackingCardSkeleton } from '../../../requests/MyRequestsTracker'
import { ExecutiveStrip } from '../../hub/ExecutiveStrip'
import { ComingScreen } from '../ComingScreen'
import { useSharedTable } from '../sharedTables'
import { useRequestsData, useRequestViewer } from '../useRequestsData'
import { useWorkspace } from '../workspace'

/** Home: the company's figures for administrators, and everybody's own requests. */
export function HubMount() {
  const { isAdmin } = useWorkspace()
  return (
    <div className="grid gap-6">
      {isAdmin && <CompanyFigures />}
      <OwnRequests />
      <ComingScreen labelKey="nav_hub" />
    </div>
  )
}

function CompanyFigures() {
  const { access, navigation } = useWorkspace()
  const { requests, steps } = useRequestsData()
  const { rows: invoices } = useSharedTable('invoices')
  const { rows: cashbox } = useSharedTable('cashbox')
  const { rows: expenses } = useSharedTable('expenses')
  const { rows: hiring } = useSharedTable('hiring_requests')
  const { rows: employees } = useSharedTable('employees')
  const { rows: inventory } = useSharedTable('inventory')
  const { rows: projects } = useSharedTable('projects')
  const { rows: tasks } = useSharedTable('project_tasks')

  // The aging is worked out again only when the invoices or cashbox rows are replaced. A change to
  // tasks alone rebuilds the input object below but reuses the same agingRows.
  const agingRows = useMemo(() => debtAging(invoices, cashbox), [invoices, cashbox])
  const input = useMemo(
    () => ({ agingRows, invoices, expenses, requests, steps, hiring, employees, inventory, projects, tasks }),
    [agingRows, invoices, expenses, requests, steps, hiring, employees, inventory, projects, tasks],
  )
  return <ExecutiveStrip input={input} allowedViews={access.views} onGo={navigation.switchView} />
}

function OwnRequests() {
  const { navigation } = useWorkspace()
  const workflow = useStore(tenantContext, context => context.req)
  const data = useRequestsData()
  const viewer = useRequestViewer()
  // Only an explicit false hides the card. While req is still undefined, the code goes on to the
  // skeleton or the tracker.
  if (workflow === false) return null
  // Once the data is ready, a reload does not blank the card: loading with 0 requests shows the
  // skeleton, loading with 3 keeps the tracker.
  if (!data.ready || (data.loading && data.requests.length === 0)) return <TrackingCardSkeleton />
  return (
    <MyRequestsTracker
      data={data}
      viewer={viewer}
      onOpen={openId => navigation.goTab('requests', openId ? { openId } : {})}
    />
  )
}
