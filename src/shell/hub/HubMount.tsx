import { useSharedTable } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useFigures } from '../../foundation/backend/useFigures'
import { useHubToday } from '../../foundation/collaboration/useHubToday'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { MyRequestsTracker, TrackingCardSkeleton } from '../../requests/MyRequestsTracker'
import { useRequestsInbox } from '../../requests/useRequestsData'
import { ExecutiveStrip } from './ExecutiveStrip'
import { FirstSteps } from './FirstSteps'
import { hubText } from './texts'

/** Home: the company's figures for administrators, and everybody's own requests. */
export function HubMount() {
  const { isAdmin, navigation } = useWorkspace()
  const { t, lang } = useLanguage()
  const firstSteps = useHubToday().today?.first_steps
  return (
    <div className="grid grid-cols-1 gap-6">
      <h1 className="sr-only">{t('nav_hub')}</h1>
      {firstSteps && <FirstSteps done={firstSteps} nav={navigation} />}
      {isAdmin && <CompanyFigures />}
      <OwnRequests />
      <p className="text-center text-slate-500 text-sm">{hubText(lang, 'coming')}</p>
    </div>
  )
}

function CompanyFigures() {
  const { access, navigation } = useWorkspace()
  const { figures, failed, retry } = useFigures('home_figures', {})
  return (
    <ExecutiveStrip
      figures={figures}
      failed={failed}
      onRetry={retry}
      allowedViews={access.views}
      onGo={navigation.switchView}
    />
  )
}

function OwnRequests() {
  const { navigation } = useWorkspace()
  const workflow = useStore(tenantContext, context => context.req)
  const { figures: inbox, failed } = useRequestsInbox()
  const { rows: types } = useSharedTable('request_types')
  if (workflow === false || (failed && !inbox)) return null
  if (!inbox) return <TrackingCardSkeleton />
  return (
    <MyRequestsTracker
      requests={inbox.latest}
      types={types}
      onOpen={openId => navigation.goTab('requests', openId ? { openId } : {})}
    />
  )
}
