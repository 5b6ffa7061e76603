import { memo, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { rightsOf } from '../../foundation/access/permissions'
import { mayShow } from '../../foundation/access/views'
import { useCompanySettings, useSharedTable } from '../../foundation/backend/sharedTables'
import { useToday } from '../../foundation/forms/newDay'
import { focusHeading } from '../../foundation/kit/focusHeading'
import { Notice } from '../../foundation/kit/notices/Notice'
import { ScreenBoundary } from '../../foundation/kit/screens/ScreenBoundary'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { useMedia } from '../../foundation/kit/useMedia'
import { setReportSettings } from '../../foundation/lists/report/reportSettings'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { HubMount } from '../hub/HubMount'
import { NewsTickerBar } from '../hub/NewsTicker'
import { AppFooter, BackBar } from '../navigation/frameParts'
import { Sidebar } from '../navigation/Sidebar'
import { sidebarProfile } from '../navigation/sidebarProfile'
import { useSidebarCollapsed } from '../navigation/useSidebarCollapsed'
import { MobileHeader, TopBar } from './FrameBars'
import { SCREENS } from './screens'

/** The frame around every screen: sidebar, bars and footer. */
export function AppFrame() {
  const { t } = useLanguage()
  const workspace = useWorkspace()
  const { user, acting, navigation } = workspace
  const { view, switchView, goTab } = navigation
  const wide = useMedia('(min-width: 1024px)')
  const [drawerOpen, setDrawerOpen] = useState(false)
  const [collapsed, toggleCollapsed] = useSidebarCollapsed()
  const content = useRef<HTMLElement>(null)
  const { rows: employees } = useSharedTable('employees', acting === null)
  const settings = useCompanySettings()
  useEffect(() => void setReportSettings(settings), [settings])

  // Each screen begins at its top, also the first one after signing in.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another view is another screen
  useLayoutEffect(() => {
    window.scrollTo(0, 0)
    focusHeading()
  }, [view])

  return (
    <div className="flex min-h-dvh">
      <div className="sr-only focus-within:not-sr-only focus-within:fixed! focus-within:start-3 focus-within:top-3 focus-within:z-50">
        <button type="button" onClick={() => content.current?.focus()} className={primaryBtnCls}>
          {t('skip_to_content')}
        </button>
      </div>
      <Sidebar
        view={view}
        setView={switchView}
        open={drawerOpen && !wide}
        setOpen={setDrawerOpen}
        logo={settings?.logo ?? ''}
        allowedViews={rightsOf(workspace)}
        collapsed={collapsed && wide}
        onQuick={goTab}
        profile={sidebarProfile({ staff: acting, employees, user, ownerLabel: t('owner_gm_label') })}
      />
      <div className="flex min-w-0 flex-1 flex-col [--frame-top:3.5rem]">
        {wide ? (
          <TopBar collapsed={collapsed} onToggleSidebar={toggleCollapsed} />
        ) : (
          <MobileHeader companyName={settings?.company_name ?? ''} onMenu={() => setDrawerOpen(true)} />
        )}
        {view !== 'hub' && (
          <BackBar onBack={() => switchView('hub')} title={t(`nav_${view}`)}>
            <NewsTickerBar />
          </BackBar>
        )}
        {/* It fills the screen, so that the footer never stands where something is about to come. */}
        <main
          ref={content}
          tabIndex={-1}
          className={`min-h-[calc(100dvh-var(--page-top))] min-w-0 flex-1 p-4 outline-hidden lg:px-6 lg:py-4 print:min-h-0 ${view === 'hub' ? '[--page-top:var(--frame-top)]' : '[--page-top:calc(var(--frame-top)+2.75rem)]'}`}
        >
          <CurrentScreen />
        </main>
        <AppFooter />
      </div>
    </div>
  )
}

/** Screens hold many rows, so the frame around them changes without drawing them again. */
const CurrentScreen = memo(() => {
  // A screen that stays open overnight is drawn anew: its next record is of this day.
  useToday()
  const { t } = useLanguage()
  const { access, navigation } = useWorkspace()
  const { view } = navigation
  const Screen = view === 'hub' ? HubMount : SCREENS[view]
  return (
    <>
      {access.views.length === 0 && (
        <Notice tone="info" testId="no-access" title={t('no_access_title')} className="mb-4">
          {t('no_access_body')}
        </Notice>
      )}
      {mayShow(view, access.views) && (
        <ScreenBoundary key={view}>
          <Screen />
        </ScreenBoundary>
      )}
    </>
  )
})
