/*
 * Lays out the console: sidebar, header, seller notice and the panel of the current view. The view
 * is plain state that starts at the cockpit, and both the sidebar and the select in the header
 * change it through openView, which asks before unsaved input is lost. Whether the sidebar is
 * collapsed is remembered beyond the page.
 */
import type { User } from '@supabase/supabase-js'
import { PanelLeftClose, PanelLeftOpen } from 'lucide-react'
import { useState } from 'react'
import { LanguageToggle } from '../../foundation/auth/LanguageToggle'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { focusHeading } from '../../foundation/kit/focusHeading'
import { ScreenBoundary } from '../../foundation/kit/screens/ScreenBoundary'
import { useShortcut } from '../../foundation/kit/screens/shortcuts'
import { iconBtnCls, inputCls } from '../../foundation/kit/theme'
import { usePlatformSettings } from '../../foundation/reference/usePlatformSettings'
import { recall, remember } from '../../foundation/remember'
import { useLanguage } from '../../foundation/text/language'
import { OpenedCompany } from '../companies/OpenedCompany'
import { RecoveryOwnerPanel } from '../seat/RecoveryOwnerPanel'
import { SellerNotice } from '../settings/SellerNotice'
import { useConsoleText } from '../texts'
import { ConsoleSidebar } from './ConsoleSidebar'
import { CONSOLE_VIEWS, type ConsoleView, PANELS } from './panels'
import { WorkspaceLink } from './WorkspaceLink'

/**
 * Holds '1' for collapsed and '0' for shown. Anything else, also nothing stored, counts as shown.
 */
const COLLAPSED_KEY = 'navo_owner_side_collapsed'

interface ConsoleShellProps {
  user: User
  onLeave: () => void
}

/** What the operator works in: the ways around, and one panel at a time. */
export function ConsoleShell({ user, onLeave }: ConsoleShellProps) {
  const { dir } = useLanguage()
  const text = useConsoleText()
  const [view, setView] = useState<ConsoleView>('cockpit')
  // Passed as a function so that the stored choice is read once, at the first render, and not at
  // each one.
  const [collapsed, setCollapsed] = useState(() => recall(COLLAPSED_KEY) === '1')
  const { Panel } = PANELS[view]

  // Within this call collapsed still has its old value, so the stored digit is the opposite of it:
  // from collapsed (true) it sets false and stores '0'.
  function toggleSidebar() {
    setCollapsed(!collapsed)
    remember(COLLAPSED_KEY, collapsed ? '0' : '1')
  }
  useShortcut('b', toggleSidebar)
  // Called for its effect alone; nothing it returns is used here.
  usePlatformSettings(user.id)

  // Choosing the current view again ends before the question about unsaved input. If the user
  // declines to discard, view stays as it was, and the select, whose value is view, goes on
  // showing the old panel.
  function openView(next: ConsoleView) {
    if (next === view || !confirmDiscard()) return
    setView(next)
    // The panels scroll with the window, so without this a new one would open at the old one's
    // position.
    window.scrollTo(0, 0)
  }

  // The select in the header calls openView directly, so choosing there doesn't send the focus to
  // the heading.
  function openFromSide(next: ConsoleView) {
    openView(next)
    focusHeading()
  }

  const SidebarIcon = collapsed ? PanelLeftOpen : PanelLeftClose
  const toggleLabel = text(collapsed ? 'side_show' : 'side_hide')
  // SellerNotice stands outside the boundary and stays mounted from view to view, which keeps
  // sellerStore supplied whichever panel is open. The key on ScreenBoundary remounts it with each
  // change of view, so a failure in one panel isn't carried over to the next.
  return (
    <div className="flex min-h-dvh">
      {!collapsed && <ConsoleSidebar view={view} onView={openFromSide} email={user.email ?? ''} onLeave={onLeave} />}
      <div data-testid="owner-content" className="flex min-w-0 flex-1 flex-col [--page-top:3.5rem]">
        <header className="sticky top-0 z-10 flex h-14 items-center gap-2 border-slate-200 border-b bg-white/95 px-4 backdrop-blur-sm">
          <button
            type="button"
            data-testid="owner-side-toggle"
            aria-label={toggleLabel}
            aria-pressed={collapsed}
            title={toggleLabel}
            onClick={toggleSidebar}
            className={`${iconBtnCls} max-lg:hidden`}
          >
            <SidebarIcon aria-hidden className={`size-5 ${dir === 'rtl' ? '-scale-x-100' : ''}`} />
          </button>
          <strong className="min-w-0 grow truncate font-semibold text-slate-900 text-sm max-lg:hidden">
            {text('console_title')}
          </strong>
          <select
            data-testid="mobile-nav"
            aria-label={text('console_title')}
            value={view}
            onChange={({ target }) => openView(target.value as ConsoleView)}
            className={`${inputCls} min-w-0 grow lg:hidden`}
          >
            {CONSOLE_VIEWS.map(item => (
              <option key={item} value={item}>
                {text(`nav_${item}`)}
              </option>
            ))}
          </select>
          <LanguageToggle compact />
        </header>
        <main className="grid min-w-0 flex-1 grid-cols-1 content-start gap-3 p-4 lg:px-6">
          <SellerNotice />
          {/* Elsewhere it would push the lists out of sight. */}
          {view === 'cockpit' && <RecoveryOwnerPanel />}
          <ScreenBoundary key={view}>
            <Panel />
          </ScreenBoundary>
        </main>
        {/* On wide screens the sidebar has these. */}
        <footer className="flex flex-wrap gap-x-6 border-slate-200 border-t px-4 py-2 text-sm lg:hidden">
          <WorkspaceLink testId="open-workspace-top" className="flex items-center gap-2 py-3 text-slate-700" />
          <button
            type="button"
            data-testid="signout-small"
            onClick={onLeave}
            className="cursor-pointer py-3 text-slate-700"
          >
            {text('sign_out')}
          </button>
        </footer>
      </div>
      <OpenedCompany />
    </div>
  )
}
