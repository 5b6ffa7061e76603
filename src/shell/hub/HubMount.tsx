import { useMemo } from 'react'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useStore } from '../../foundation/store'
import { useWorkspace } from '../../foundation/workspace'
import { debtAging } from '../../reports/debtAging'
import { MyRequestsTracker, TrackingCardSkeleton } from '../../requests/MyRequestsTracker'
import { useRequestsData, useRequestViewer } from '../../requests/useRequestsData'
import { ComingView } from '../root/ComingView'
import { ExecutiveStrip } from './ExecutiveStrip'

/** Home: the company's figures for administrators, and everybody's own requests. */
export function HubMount() {
  const { isAdmin } = useWorkspace()
  return (
    <div className="grid grid-cols-1 gap-6">
      {isAdmin && <CompanyFigures />}
      <OwnRequests />
      <ComingView labelKey="nav_hub" />
    </div>
  )
}

function CompanyFigures() {
  const { access, navigation } = useWorkspace()
  const { requests, steps } = useRequestsData()
  const invoices = useSharedTable('invoices')
  const cashbox = useSharedTable('cashbox')
  const expenses = useSharedTable('expenses')
  const employees = useSharedTable('employees')
  const inventory = useSharedTable('inventory')
  const { rows: hiring } = useSharedTable('hiring_requests')
  const { rows: projects } = useSharedTable('projects')
  const { rows: tasks } = useSharedTable('project_tasks')

  const agingRows = useMemo(() => debtAging(invoices.rows, cashbox.rows), [invoices.rows, cashbox.rows])
  const input = useMemo(
    () => ({
      agingRows,
      invoices: invoices.rows,
      expenses: expenses.rows,
      requests,
      steps,
      hiring,
      employees: employees.rows,
      inventory: inventory.rows,
      projects,
      tasks,
    }),
    [agingRows, invoices.rows, expenses.rows, requests, steps, hiring, employees.rows, inventory.rows, projects, tasks],
  )
  const unknown = [invoices, cashbox, expenses, employees, inventory].some(
    ({ rows, loading, connected }) => rows.length === 0 && (loading || !connected),
  )
  return <ExecutiveStrip input={input} loading={unknown} allowedViews={access.views} onGo={navigation.switchView} />
}

function OwnRequests() {
  const { navigation } = useWorkspace()
  const workflow = useStore(tenantContext, context => context.req)
  const data = useRequestsData()
  const viewer = useRequestViewer()
  if (workflow === false) return null
  if (!data.ready || (data.loading && data.requests.length === 0)) return <TrackingCardSkeleton />
  return (
    <MyRequestsTracker
      data={data}
      viewer={viewer}
      onOpen={openId => navigation.goTab('requests', openId ? { openId } : {})}
    />
  )
}
