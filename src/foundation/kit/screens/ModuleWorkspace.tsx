import type { LucideIcon } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { createPortal } from 'react-dom'
import type { Authority } from '../../access/permissions'
import { isPilotModule, PILOT_BADGE, PILOT_NOTE } from '../../access/pilotModules'
import { confirmDiscard } from '../../forms/unsavedGuard'
import { useLanguage } from '../../text/language'
import { BriefNotices, Notice } from '../notices/Notice'
import { ReadOnlyNotice } from '../notices/ReadOnlyNotice'
import { PopupMenu } from '../PopupMenu'
import { menuItemCls, secondaryBtnCls } from '../theme'
import { useMedia } from '../useMedia'
import { PageBody, TabHeadContext } from './PageHeading'
import { TabBar } from './TabBar'

export interface WorkspaceTab {
  /** Unique across the module. */
  key: string
  label: string
  badge?: number
}

export interface WorkspaceBranch {
  key: string
  label: string
  icon?: LucideIcon
  tabs: [WorkspaceTab, ...WorkspaceTab[]]
}

export interface WorkspaceAction {
  label: string
  icon?: LucideIcon
  onClick: () => void
}

interface ModuleWorkspaceProps {
  testId: string
  icon: LucideIcon
  title: string
  subtitle?: string
  /** They step back where the open screen has actions of its own, and leave the filled button to it. */
  actions?: WorkspaceAction[]
  branches: WorkspaceBranch[]
  tab: string
  onTab: (tab: string) => void
  /** The content of the open tab. */
  children: ReactNode
  /** What buttons of the open tab take beyond the right to it. */
  takes?: readonly Authority[]
  /** The module's view key, for the notice that pilot modules carry. */
  pilot?: string
}

/** The page frame of a large module: its tabs in groups, and beside them what can be done. */
export function ModuleWorkspace({
  testId,
  icon: Icon,
  title,
  subtitle,
  actions = [],
  branches,
  tab,
  onTab,
  children,
  takes,
  pilot = '',
}: ModuleWorkspaceProps) {
  const { t, lang } = useLanguage()
  const branch = branches.find(({ tabs }) => tabs.some(({ key }) => key === tab)) ?? branches[0]

  // The content of the open tab goes away, with whatever was typed into it.
  const open = (next: string) => {
    if (next === tab || confirmDiscard()) onTab(next)
  }

  // What the open screen can do stands beside its tab.
  const [place, setPlace] = useState<HTMLElement | null>(null)
  const [heads, setHeads] = useState(0)
  const head = useMemo(
    () => ({
      place,
      taken() {
        setHeads(count => count + 1)
        return () => setHeads(count => count - 1)
      },
    }),
    [place],
  )
  /** Behind the tabs, where a line needs no room of its own. */
  const [besideTabs, setBesideTabs] = useState<HTMLElement | null>(null)
  const notice = takes && <ReadOnlyNotice takes={takes} className="-mt-1 mb-0.5 md:justify-end md:text-end" />
  const phone = useMedia('(width < 48rem)', false)
  const folded = phone || heads > 0
  const actionButton = ({ label, icon: ActionIcon, onClick }: WorkspaceAction, at: number) => (
    <button
      key={label}
      type="button"
      data-testid={`${testId}-action-${at}`}
      onClick={onClick}
      className={folded ? menuItemCls : secondaryBtnCls}
    >
      {ActionIcon && !folded && <ActionIcon aria-hidden className="size-4" />}
      {label}
    </button>
  )
  // On a phone there is room for one of the two, and quick access leads to the others.
  const own = actions.length > 0 && !(phone && heads > 0) && (
    <div className="ms-auto flex shrink-0 items-center gap-2">
      {folded ? (
        <PopupMenu testId={`${testId}-actions`} label={t('actions')}>
          {actions.map(actionButton)}
        </PopupMenu>
      ) : (
        actions.map(actionButton)
      )}
    </div>
  )
  const screenActions = (
    <div
      ref={setPlace}
      className="ms-auto flex max-w-full flex-wrap items-center justify-end gap-2 empty:hidden has-[[role=tablist]]:max-sm:w-full max-md:[&_button]:min-h-9!"
    />
  )
  const tabBar = (
    <div className="min-w-0 grow basis-44 lg:basis-40">
      <TabBar
        label={branch?.label}
        tabs={branch?.tabs ?? []}
        selected={tab}
        onSelect={open}
        testId={`${testId}-tab`}
        onRoom={takes && setBesideTabs}
      />
    </div>
  )
  const hasGroups = branches.length > 1
  const hasTabs = branch?.tabs.length > 1

  return (
    <div data-testid={testId} className="group/module grid min-w-0 grid-cols-1 gap-1.5 max-sm:gap-1">
      <div className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1.5">
        {/* The bar of the frame names it too. */}
        <h1
          title={subtitle}
          className="flex shrink-0 items-center gap-2 font-semibold text-lg text-slate-900 max-2xl:sr-only"
        >
          <Icon aria-hidden className="size-5 text-brand" />
          {title}
          {hasTabs && <span className="sr-only">: {branch.tabs.find(({ key }) => key === tab)?.label}</span>}
        </h1>
        {hasGroups && (
          <nav aria-label="branches" className="min-w-0 grow basis-44">
            <TabBar
              label="branches"
              look="block"
              // Its tabs show theirs only once it is open.
              tabs={branches.map(one => ({ ...one, badge: one.tabs.reduce((sum, { badge = 0 }) => sum + badge, 0) }))}
              selected={branch.key}
              onSelect={key => open(branches.find(one => one.key === key)?.tabs[0].key ?? tab)}
              testId={`${testId}-branch`}
            />
          </nav>
        )}
        {!hasGroups && hasTabs && tabBar}
        {!(hasGroups && hasTabs) && screenActions}
        {own}
      </div>
      {hasGroups && hasTabs && (
        <div className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1.5">
          {tabBar}
          {screenActions}
        </div>
      )}

      {isPilotModule(pilot) && (
        <BriefNotices value>
          <Notice tone="warn" testId={`${testId}-pilot`}>
            <strong className="font-semibold">{PILOT_BADGE[lang]}:</strong> {PILOT_NOTE[lang]}
          </Notice>
        </BriefNotices>
      )}

      <div className="min-w-0">
        {besideTabs ? createPortal(notice, besideTabs) : notice}
        <PageBody>
          <TabHeadContext value={head}>{children}</TabHeadContext>
        </PageBody>
      </div>
    </div>
  )
}
