import type { LucideIcon } from 'lucide-react'
import type { ComponentType, ReactNode } from 'react'
import { rightsOf } from '../../access/permissions'
import { mayOpenTab, type TabbedView, type TabGroup, type TabKey, tabsOf } from '../../access/tabs'
import type { ViewKey } from '../../access/views'
import { HubTabContext } from '../../forms/useNewForm'
import { useLanguage } from '../../text/language'
import { useWorkspace } from '../../workspace'
import { ModuleWorkspace, type WorkspaceAction } from './ModuleWorkspace'
import { useNavHintTab } from './useNavHint'

/** What the screen of a tab can take from its hub. */
export interface HubScreenProps {
  /** The record that the tab was opened for, or ''. */
  focus: string
  /** Opens another tab of the hub, at one of its records where one is named. */
  openTab: (key: string, focus?: string) => void
}

/** The screens of a view's tabs, loaded on first use by `lazyScreen`. */
export type HubScreens<View extends TabbedView> = Record<TabKey<View>, ComponentType<HubScreenProps>>

interface Group {
  label: string
  icon?: LucideIcon
}

interface ModuleHubProps<View extends TabbedView> {
  /** Whose tabs these are; other screens name it when they open one. */
  view: View
  /** The view of the menu that led here and the tab that it means, where several share the hub. */
  entry?: { view: ViewKey; tab: string }
  testId: string
  icon: LucideIcon
  title: string
  subtitle?: string
  actions?: WorkspaceAction[]
  /** Those that the tabs name, in their order. */
  groups?: Record<TabGroup<View>, Group>
  screens: HubScreens<View>
  /** Tabs that the company has no use for. Links open them all the same. */
  hidden?: readonly TabKey<View>[]
  /** How many things wait in a tab. */
  waiting?: { [Key in TabKey<View>]?: number | null }
  /** Stands in place of every screen, as long as none of them can work. */
  instead?: ReactNode
}

/** A module whose screens are tabs: it offers those that the user may open. */
export function ModuleHub<View extends TabbedView>(props: ModuleHubProps<View>) {
  const { view, entry, groups, screens, hidden = [], waiting, instead, ...frame } = props
  const { lang } = useLanguage()
  const rights = rightsOf(useWorkspace())

  const open = tabsOf(view).filter(tab => mayOpenTab(tab, rights))
  const offered = open.filter(({ key }) => !hidden.includes(key))
  const start = open.find(({ key }) => key === entry?.tab) ?? offered[0]
  const [key, setTab, focus, turn] = useNavHintTab<string>(
    entry?.view ?? view,
    start?.key ?? '',
    open.map(tab => tab.key),
  )
  const tab = open.find(one => one.key === key) ?? start

  const all = [[view, { label: frame.title }]] satisfies [string, Group][]
  const branches = (groups ? Object.entries<Group>(groups) : all).flatMap(([group, look]) => {
    const [first, ...others] = offered
      .filter(tab => !groups || tab.group === group)
      .map(tab => ({ key: tab.key, label: tab[lang], badge: waiting?.[tab.key] ?? 0 }))
    return first ? [{ key: group, ...look, tabs: [first, ...others] as [typeof first] }] : []
  })

  const Screen: ComponentType<HubScreenProps> | undefined = tab && screens[tab.key]
  return (
    <ModuleWorkspace
      {...frame}
      pilot={view}
      branches={branches}
      tab={tab?.key ?? ''}
      onTab={setTab}
      takes={instead ? undefined : tab?.takes}
    >
      {instead}
      {Screen && !instead && (
        <HubTabContext value={tab.key}>
          {/* Drawn anew for each record that it is opened for. */}
          <Screen key={`${tab.key} ${focus} ${turn}`} focus={focus} openTab={setTab} />
        </HubTabContext>
      )}
    </ModuleWorkspace>
  )
}
