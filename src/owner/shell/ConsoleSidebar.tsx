/*
 * Draws the groups of panels as foldable lists, with the account and the ways out below them. The
 * entries come from PANELS, so a panel added there appears here too, given a text for its name.
 * Choosing one only reports it through onView; the mark moves when the parent passes a new view.
 * The folding is this component's own state.
 */
import { ChevronDown, LogOut } from 'lucide-react'
import { useState } from 'react'
import { BrandLogo } from '../../foundation/kit/brand'
import { useLanguage } from '../../foundation/text/language'
import { consoleText } from '../texts'
import { CONSOLE_VIEWS, type ConsoleView, PANEL_GROUPS, PANELS } from './panels'
import { WorkspaceLink } from './WorkspaceLink'

interface ConsoleSidebarProps {
  view: ConsoleView
  /**
   * The caller may turn the change down, for example when unsaved input is to be kept, so nothing
   * here may assume that it took place.
   */
  onView: (view: ConsoleView) => void
  email: string
  onLeave: () => void
}

/**
 * Shared by group headings, entries, the workspace link and signing out, so that they line up. On
 * touch screens the rows get more padding and are easier to hit.
 */
const itemCls =
  'flex w-full cursor-pointer items-center gap-2 rounded-lg px-2.5 py-1.5 text-start text-sm transition-colors pointer-coarse:py-2.5'

/** The way around on wide screens. */
export function ConsoleSidebar({ view, onView, email, onLeave }: ConsoleSidebarProps) {
  const { lang, dir, t } = useLanguage()
  // Lists the closed groups, so that at first each one is open, a new one included. ConsoleShell
  // unmounts the sidebar when it is collapsed, and after that all groups are open again.
  const [folded, setFolded] = useState<string[]>([])
  // The sidebar is as high as the screen. min-h-0 lets the list in the middle shrink below its
  // content and scroll, which keeps the footer in sight.
  return (
    <aside
      data-testid="owner-sidebar"
      dir={dir}
      className="sticky top-0 flex h-screen w-64 shrink-0 flex-col border-slate-200 border-e bg-white max-lg:hidden"
    >
      <div className="px-5 pt-5 pb-4">
        <BrandLogo h={28} tone="dark" bare testId="owner-logo" />
        <p className="mt-1.5 text-slate-600 text-xs">{t('app_tagline')}</p>
      </div>
      <nav
        data-testid="owner-nav"
        aria-label={consoleText(lang, 'console_title')}
        className="min-h-0 grow overflow-y-auto px-3 pb-4"
      >
        {PANEL_GROUPS.map(key => {
          const open = !folded.includes(key)
          return (
            <div key={key} className="mb-2">
              <button
                type="button"
                data-testid={`navgrp-${key}`}
                aria-expanded={open}
                onClick={() => setFolded(open ? [...folded, key] : folded.filter(group => group !== key))}
                className={`${itemCls} font-medium text-slate-600 text-xs hover:bg-slate-100`}
              >
                <span className="grow">{consoleText(lang, key)}</span>
                <ChevronDown aria-hidden className={`size-4 transition-transform ${open ? 'rotate-180' : ''}`} />
              </button>
              {open &&
                CONSOLE_VIEWS.filter(item => PANELS[item].group === key).map(item => {
                  // The entries keep the order of PANELS within their group: g_tenants gives
                  // zatca, unlocks, stklinks, requests.
                  const Icon = PANELS[item].icon
                  // For the other entries aria-current is undefined, and React then leaves the
                  // attribute out.
                  const current = item === view
                  return (
                    <button
                      key={item}
                      type="button"
                      data-testid={`nav-${item}`}
                      aria-current={current ? 'page' : undefined}
                      onClick={() => onView(item)}
                      className={`${itemCls} ${current ? 'bg-brand-soft font-medium text-brand-dark' : 'text-slate-700 hover:bg-slate-100'}`}
                    >
                      <Icon aria-hidden className="size-4 shrink-0" />
                      <span className="truncate">{consoleText(lang, `nav_${item}`)}</span>
                    </button>
                  )
                })}
            </div>
          )
        })}
      </nav>
      <footer className="grid gap-0.5 border-slate-200 border-t p-3">
        <bdi dir="ltr" title={email} className="truncate px-2.5 py-1 text-slate-600 text-xs">
          {email}
        </bdi>
        <WorkspaceLink testId="open-workspace" className={`${itemCls} text-slate-700 hover:bg-slate-100`} />
        <button
          type="button"
          data-testid="signout"
          onClick={onLeave}
          className={`${itemCls} text-slate-700 hover:bg-slate-100`}
        >
          <LogOut aria-hidden className="size-4 shrink-0 rtl:rotate-180" />
          {consoleText(lang, 'sign_out')}
        </button>
      </footer>
    </aside>
  )
}
