import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { isPilotModule, PILOT_BADGE, PILOT_NOTE } from '../access/pilotModules'
import { useLanguage } from '../text/language'
import { Notice } from './Notice'
import { PageBody, PageHeading } from './PageHeading'
import { TabBar } from './TabBar'
import { primaryBtnCls, secondaryBtnCls } from './theme'
import { confirmDiscard } from './unsavedGuard'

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
  /** The first one is the module's main action. */
  actions?: WorkspaceAction[]
  branches: WorkspaceBranch[]
  tab: string
  onTab: (tab: string) => void
  /** The content of the open tab. */
  children: ReactNode
  /** The module's view key, for the notice that pilot modules carry. */
  pilot?: string
}

/** The page frame of a large module: what it is, what can be done, and its tabs in groups. */
export function ModuleWorkspace({
  testId,
  icon,
  title,
  subtitle,
  actions = [],
  branches,
  tab,
  onTab,
  children,
  pilot = '',
}: ModuleWorkspaceProps) {
  const { lang } = useLanguage()
  const branch = branches.find(({ tabs }) => tabs.some(({ key }) => key === tab)) ?? branches[0]

  // The content of the open tab goes away, with whatever was typed into it.
  const open = (next: string) => {
    if (next === tab || confirmDiscard()) onTab(next)
  }

  return (
    <div data-testid={testId} className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeading
        icon={icon}
        title={title}
        subtitle={subtitle}
        actions={actions.map(({ label, icon: ActionIcon, onClick }, at) => (
          <button
            key={label}
            type="button"
            data-testid={`${testId}-action-${at}`}
            onClick={onClick}
            className={at === 0 ? primaryBtnCls : secondaryBtnCls}
          >
            {ActionIcon && <ActionIcon aria-hidden className="size-4" />}
            {label}
          </button>
        ))}
      />

      {isPilotModule(pilot) && (
        <Notice tone="warn" testId={`${testId}-pilot`}>
          <strong className="font-semibold">{PILOT_BADGE[lang]}:</strong> {PILOT_NOTE[lang]}
        </Notice>
      )}

      {branches.length > 1 && (
        <nav aria-label="branches" className="min-w-0">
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
      {branch.tabs.length > 1 && (
        <TabBar label={branch.label} tabs={branch.tabs} selected={tab} onSelect={open} testId={`${testId}-tab`} />
      )}

      <div className="min-w-0">
        <PageBody>{children}</PageBody>
      </div>
    </div>
  )
}
