import { tenantContext } from '../../foundation/backend/tenantContext'
import { useFigures } from '../../foundation/backend/useFigures'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { MyRequestsTracker, TrackingCardSkeleton } from '../../requests/MyRequestsTracker'
import { useRequestsData, useRequestViewer } from '../../requests/useRequestsData'
import { ExecutiveStrip } from './ExecutiveStrip'
import { FirstSteps } from './FirstSteps'
import { hubText } from './texts'

/** Home: the company's figures for administrators, and everybody's own requests. */
export function HubMount() {
  const { isAdmin, navigation } = useWorkspace()
  const { t, lang } = useLanguage()
  const { figures: firstSteps } = useFigures('first_steps', isAdmin ? {} : null)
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
