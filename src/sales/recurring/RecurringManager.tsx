/*
 * Chooses between the two screens for recurring invoices and ties the managed one together. The
 * tables tell whether templates are managed: null shows a loading screen, false the basic list,
 * true the tabs. In the managed view the loaded rows feed both the tabs and the alerts, while one
 * set of steps, bound to the user, does the writing. A row action that needs answers sets a
 * request here, which opens the shared dialog, and the confirmed answer goes to
 * applyTemplateAction.
 */
import { useMemo, useState } from 'react'
import type { Customer } from '../../foundation/backend/schema'
import { Notice } from '../../foundation/kit/notices/Notice'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { TabBar } from '../../foundation/kit/screens/TabBar'
import type { People } from '../../foundation/records/peopleFinder'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import type { Items } from '../../inventory/itemSearch'
import { ActivityTab } from './ActivityTab'
import { AlertStrip } from './AlertStrip'
import { ControlTab } from './ControlTab'
import { RECURRING_MANAGEMENT_MIGRATION } from './labels'
import { MonthlyReportTab } from './MonthlyReportTab'
import { managerText } from './managerTexts'
import { RecurringActionDialog } from './RecurringActionDialog'
import { RecurringBasic, type RecurringScreenProps } from './RecurringBasic'
import { type RecurringAlert, recurringAlerts } from './recurringAlerts'
import { recurringSteps, type TemplateAction } from './recurringSteps'
import { useRecurringTables } from './recurringTables'
import { TemplateRegister } from './TemplateRegister'
import { isAutoIssuing } from './templateChecks'
import { UpcomingRunsTab } from './UpcomingRunsTab'

interface RecurringManagerProps {
  customers: People<Customer>
  items: Items
  /**
   * An ISO date. Left out, it is the current day.
   */
  today?: string
  /** Who works. */
  user?: string
  /**
   * Counts as true when left out, so a caller that wants to limit issuing has to pass it.
   */
  canIssue?: boolean
}

/** Invoices that come again and again: rents, subscriptions, maintenance. */
export function RecurringManager(props: RecurringManagerProps) {
  const { today = todayISO(), user = 'admin', canIssue = true } = props
  const { lang } = useLanguage()
  // Called before the early returns below, as hooks must run in the same order on each render.
  const tables = useRecurringTables(today)
  // The filled-in values follow the spread, so an undefined prop cannot replace its default.
  const screen = { ...props, tables, today, user, canIssue }

  // Whoever pressed a button of the wrong screen would bill in the wrong way.
  if (tables.managed === null) return <ScreenLoading />
  if (tables.managed) return <ManagedTemplates {...screen} />
  return (
    <div className="grid grid-cols-1 gap-3">
      {tables.exists && (
        <Notice tone="info" testId="rec-upgrade">
          {managerText(lang, 'upgrade')}
          <b dir="ltr">{RECURRING_MANAGEMENT_MIGRATION}</b>
          {managerText(lang, 'until_then')}
        </Notice>
      )}
      <RecurringBasic {...screen} />
    </div>
  )
}

/** The row of each template says these, and the bell to whoever is elsewhere. */
const TOLD_BY_REGISTER: RecurringAlert['kind'][] = ['due', 'soon', 'open', 'resume', 'paused']

/**
 * Sets the order of the tabs. Each key is also the key of its label and the value compared when
 * choosing what to show.
 */
const RECURRING_TABS = ['list', 'upcoming', 'activity', 'report', 'control'] as const

/**
 * The user is split off because the steps already carry the name, and nothing else below needs it.
 */
function ManagedTemplates({ user, ...screen }: RecurringScreenProps) {
  const { tables, today, canIssue } = screen
  const { templates, digests, runs, cron } = tables
  const { lang } = useLanguage()
  const [tab, setTab] = useState<string>('list')
  // Null means that no dialog is open. The row is the one that was clicked, and it stays as it was
  // while the dialog is open.
  const [request, setRequest] = useState<Pick<TemplateAction, 'kind' | 'row'> | null>(null)
  // Kept while the user is the same, so that the handlers passed down do not change on each
  // render.
  const steps = useMemo(() => recurringSteps(user), [user])

  // Until the runs are known they count as none, so the alerts that need no run can already be
  // told.
  const alerts = useMemo(
    () => recurringAlerts({ templates: templates.rows, digests: digests.rows, runs: runs ?? [], today, cron }),
    [templates.rows, digests.rows, runs, today, cron],
  )
  // These stand above the tab content, and the others below it.
  const failures = alerts.filter(({ level }) => level === 'danger')
  // Failures are taken out first, so a "paused" alert of level danger still shows at the top,
  // while one of a milder level is in neither strip because its row tells it.
  const others = alerts.filter(alert => !failures.includes(alert) && !TOLD_BY_REGISTER.includes(alert.kind))
  // Without the right to issue, no handler is passed and the alerts offer no button for it.
  const onReviewed = canIssue ? steps.markTemplateReviewed : undefined
  // Puts the mark on the control tab, so it is noticed from the other tabs as well.
  const billsUnattended = templates.rows.some(isAutoIssuing)

  return (
    <div data-testid="rec-manager" className="grid grid-cols-1 gap-2">
      <PageHeading
        actions={
          <div className="w-96 min-w-0 max-w-[45vw] max-sm:w-auto max-sm:max-w-none max-sm:grow max-sm:basis-44">
            <TabBar
              label={managerText(lang, 'recurring')}
              look="block"
              testId="rec-tab"
              tabs={RECURRING_TABS.map(key => ({
                key,
                label: managerText(lang, key),
                marked: key === 'control' && billsUnattended,
              }))}
              selected={tab}
              onSelect={setTab}
            />
          </div>
        }
      />
      <AlertStrip alerts={failures} onReviewed={onReviewed} />
      {tab === 'list' && <TemplateRegister {...screen} steps={steps} onAsk={setRequest} />}
      {tab === 'upcoming' && <UpcomingRunsTab templates={templates.rows} today={today} />}
      {tab === 'activity' && <ActivityTab templates={templates.rows} />}
      {tab === 'report' && <MonthlyReportTab digests={digests.rows} today={today} onSeen={steps.markDigestSeen} />}
      {tab === 'control' && (
        <ControlTab
          templates={templates.rows}
          cron={cron}
          today={today}
          canIssue={canIssue}
          onReviewAll={steps.reviewAllTemplates}
        />
      )}
      {/* The templates come first, unless something went wrong with them. */}
      <AlertStrip alerts={others} onReviewed={onReviewed} />
      <RecurringActionDialog
        request={request}
        today={today}
        onClose={() => setRequest(null)}
        onConfirm={steps.applyTemplateAction}
      />
    </div>
  )
}
