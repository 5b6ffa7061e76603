import { CalendarDays, Lock, LogOut, Menu, PlusCircle } from 'lucide-react'
import { Suspense, useEffect, useState, useSyncExternalStore } from 'react'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { cardCls, iconBtnCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { setReportSettings } from '../../foundation/reports/reportSettings'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { LanguageToggle } from '../auth/LanguageToggle'
import { AlertsBell } from '../navigation/AlertsBell'
import { AppFooter, BackBar, SidebarToggle } from '../navigation/frameParts'
import { HeaderScreenSearch } from '../navigation/HeaderScreenSearch'
import { QuickAccessCentre } from '../navigation/QuickAccessCentre'
import { Sidebar } from '../navigation/Sidebar'
import { sidebarProfile } from '../navigation/sidebarProfile'
import { useSidebarCollapsed } from '../navigation/useSidebarCollapsed'
import { ComingScreen } from './ComingScreen'
import { CompanySwitcher } from './CompanySwitcher'
import { mayShow, SCREENS } from './screens'
import { useSharedTable } from './sharedTables'
import { useRequestsData, useRequestViewer } from './useRequestsData'
import { useWorkspace } from './workspace'

const WIDE = '(min-width: 1024px)'

function useWideWindow(): boolean {
  return useSyncExternalStore(
    listener => {
      const query = window.matchMedia(WIDE)
      query.addEventListener('change', listener)
      return () => query.removeEventListener('change', listener)
    },
    () => window.matchMedia(WIDE).matches,
  )
}

/** The frame around every screen: sidebar, bars and footer. */
export function AppFrame() {
  const { t } = useLanguage()
  const { user, access, acting, navigation } = useWorkspace()
  const { view, switchView, goTab } = navigation
  const wide = useWideWindow()
  const [drawerOpen, setDrawerOpen] = useState(false)
  const [collapsed, toggleCollapsed] = useSidebarCollapsed()
  const { rows: employees } = useSharedTable('employees')
  const {
    rows: [settings],
  } = useSharedTable('settings')
  useEffect(() => void setReportSettings(settings), [settings])

  return (
    <div className="flex min-h-dvh">
      <Sidebar
        view={view}
        setView={switchView}
        open={drawerOpen}
        setOpen={setDrawerOpen}
        logo={settings?.logo ?? ''}
        allowedViews={access.views}
        collapsed={collapsed}
        onQuick={goTab}
        profile={sidebarProfile({ staff: acting, employees, user, ownerLabel: t('owner_gm_label') })}
      />
      <div className="flex min-w-0 flex-1 flex-col [--frame-top:3.5rem]">
        {wide ? (
          <TopBar collapsed={collapsed} onToggleSidebar={toggleCollapsed} />
        ) : (
          <MobileHeader companyName={settings?.company_name ?? ''} onMenu={() => setDrawerOpen(true)} />
        )}
        {view !== 'hub' && <BackBar onBack={() => switchView('hub')} title={t(`nav_${view}`)} />}
        <main className="min-w-0 flex-1 p-4 lg:p-6">
          <CurrentScreen />
        </main>
        <AppFooter />
      </div>
    </div>
  )
}

function CurrentScreen() {
  const { t } = useLanguage()
  const { access, navigation } = useWorkspace()
  const { view } = navigation
  const Screen = SCREENS[view]
  return (
    <>
      {access.views.length === 0 && (
        <div data-testid="no-access" className={`${cardCls} mb-4 p-6 text-center`}>
          <p className="font-semibold text-slate-900">{t('no_access_title')}</p>
          <p className="text-sm text-slate-600">{t('no_access_body')}</p>
        </div>
      )}
      {mayShow(view, access.views) && (
        <Suspense
          fallback={
            <p data-testid="screen-loading" className="py-16 text-center text-slate-500">
              …
            </p>
          }
        >
          {Screen ? <Screen key={view} /> : <ComingScreen labelKey={`nav_${view}`} />}
        </Suspense>
      )}
    </>
  )
}

/** The bell needs the workflow; companies without it see none. */
function RequestAlerts() {
  const { navigation } = useWorkspace()
  const data = useRequestsData()
  const viewer = useRequestViewer()
  const { rows: hiring } = useSharedTable('hiring_requests')
  return data.ready && <AlertsBell data={data} viewer={viewer} hiringRows={hiring} onGo={navigation.goTab} />
}

/** Administrators and approvers plan meetings, once the tables of the hub are there. */
function useMayMeet(): boolean {
  const { isAdmin, access } = useWorkspace()
  const hubReady = useStore(tenantContext, context => context.p4c === true)
  return hubReady && (isAdmin || access.approvals.length > 0)
}

function TopBar({ collapsed, onToggleSidebar }: { collapsed: boolean; onToggleSidebar: () => void }) {
  const { t, lang } = useLanguage()
  const { access, navigation, isPlatformOwner, openScheduler, lock, signOutAll } = useWorkspace()
  const mayMeet = useMayMeet()
  return (
    <header className="sticky top-0 z-20 flex h-14 items-center gap-3 border-b border-slate-200 bg-white px-4">
      <SidebarToggle collapsed={collapsed} onToggle={onToggleSidebar} />
      <HeaderScreenSearch allowedViews={access.views} onGo={navigation.switchView} />
      <div data-testid="launcher-center" className="flex flex-1 justify-center">
        <QuickAccessCentre allowedViews={access.views} nav={navigation} />
      </div>
      <button
        type="button"
        data-testid="submit-request-btn"
        title={t('submit_online_request')}
        onClick={() => navigation.submitNew(null)}
        className={primaryBtnCls}
      >
        <PlusCircle aria-hidden className="size-4" />
        {t('new_request')}
      </button>
      {mayMeet && (
        <button type="button" data-testid="meetings-btn" onClick={openScheduler} className={secondaryBtnCls}>
          <CalendarDays aria-hidden className="size-4" />
          {t('mt_btn')}
        </button>
      )}
      <RequestAlerts />
      <CompanySwitcher lang={lang} />
      <LanguageToggle />
      {!isPlatformOwner && (
        <button
          type="button"
          data-testid="lock-btn"
          aria-label={t('unlock')}
          title={t('unlock')}
          onClick={lock}
          className={iconBtnCls}
        >
          <Lock aria-hidden className="size-4" />
        </button>
      )}
      <button
        type="button"
        data-testid="logout-btn"
        aria-label={t('logout')}
        title={t('logout')}
        onClick={signOutAll}
        className={iconBtnCls}
      >
        <LogOut aria-hidden className="size-4 rtl:-scale-x-100" />
      </button>
    </header>
  )
}

function MobileHeader({ companyName, onMenu }: { companyName: string; onMenu: () => void }) {
  const { t, lang } = useLanguage()
  const { access, navigation, openScheduler, signOutAll } = useWorkspace()
  const mayMeet = useMayMeet()
  return (
    <header
      data-testid="mobile-header"
      className="sticky top-0 z-20 flex h-14 items-center gap-1 border-b border-slate-200 bg-white px-2"
    >
      <button
        type="button"
        data-testid="mobile-menu-btn"
        aria-label={t('menu')}
        onClick={onMenu}
        className={iconBtnCls}
      >
        <Menu aria-hidden className="size-5" />
      </button>
      <span className="min-w-0 flex-1 truncate px-1 font-medium text-slate-900 max-[420px]:invisible">
        {companyName || t('app_name')}
      </span>
      <QuickAccessCentre allowedViews={access.views} nav={navigation} compact />
      <RequestAlerts />
      <button
        type="button"
        data-testid="submit-request-btn-m"
        aria-label={t('submit_online_request')}
        onClick={() => navigation.submitNew(null)}
        className={iconBtnCls}
      >
        <PlusCircle aria-hidden className="size-5" />
      </button>
      {mayMeet && (
        <button
          type="button"
          data-testid="meetings-btn-m"
          aria-label={t('mt_btn')}
          onClick={openScheduler}
          className={iconBtnCls}
        >
          <CalendarDays aria-hidden className="size-5" />
        </button>
      )}
      <CompanySwitcher lang={lang} compact />
      <LanguageToggle compact />
      <button
        type="button"
        data-testid="logout-btn-m"
        aria-label={t('logout')}
        onClick={signOutAll}
        className={iconBtnCls}
      >
        <LogOut aria-hidden className="size-5 rtl:-scale-x-100" />
      </button>
    </header>
  )
}
