import type { LucideIcon } from 'lucide-react'
import { type ComponentType, Suspense } from 'react'
import type { ViewKey } from '../access/views'
import { HubTabContext } from '../forms/useNewForm'
import { type Lang, useLanguage } from '../text/language'
import { useWorkspace } from '../workspace'
import { ComingScreen } from './ComingScreen'
import { ModuleWorkspace, type WorkspaceAction } from './ModuleWorkspace'
import { ScreenLoading } from './ScreenLoading'
import { useNavHintTab } from './useNavHint'

/** Texts of the module, or those that all share. */
type TextOf<Text extends string> = (lang: Lang, key: Text) => string

/** What the screen of a tab can take from its hub. */
export interface HubScreenProps {
  /** The record that the tab was opened for, or ''. */
  focus: string
  /** Opens another tab of the hub, at one of its records where one is named. */
  openTab: (key: string, focus?: string) => void
}

/** One tab of a hub, in the order in which the hub shows them. */
export interface HubTab<Text extends string, Key extends string = string> {
  key: Key
  /** The key of its label among the texts of the module. */
  label: Text
  /** Whoever may see one of these views sees the tab; everybody in the hub, where none is named. */
  views?: ViewKey[]
  /** Loaded on first use, by `lazyScreen`. One that isn't built yet has none: a link to it says so at its place. */
  Screen?: ComponentType<HubScreenProps>
}

/** The tabs of a hub that the user may open, and the open one: the first, or that which another screen asked for. */
export function useHubTabs<Tab extends HubTab<string>>(view: string, tabs: readonly Tab[], wanted?: string) {
  const { access } = useWorkspace()
  const open = tabs.filter(({ views }) => !views || views.some(key => access.views.includes(key)))
  const built = open.filter(({ Screen }) => Screen)
  const start = open.find(({ key }) => key === wanted) ?? built[0]
  const [key, setTab, focus] = useNavHintTab<string>(
    view,
    start?.key ?? '',
    open.map(tab => tab.key),
  )
  const tab = open.find(one => one.key === key) ?? start
  return { tabs: built, tab, setTab, focus }
}

interface HubScreenOf<Text extends string> {
  hub: { tab?: HubTab<Text>; setTab: HubScreenProps['openTab']; focus: string }
  text: TextOf<Text>
}

/** The screen of the open tab, drawn anew for each record that it is opened for. */
export function HubScreen<Text extends string>({ hub: { tab, setTab, focus }, text }: HubScreenOf<Text>) {
  const { lang } = useLanguage()
  if (!tab) return null
  const { Screen, label } = tab
  return (
    <HubTabContext value={tab.key}>
      <Suspense key={`${tab.key} ${focus}`} fallback={<ScreenLoading />}>
        {Screen ? <Screen focus={focus} openTab={setTab} /> : <ComingScreen id={tab.key} title={text(lang, label)} />}
      </Suspense>
    </HubTabContext>
  )
}

/** A tab of a hub that shows its tabs in groups. */
export interface GroupedTab<Text extends string, Group extends string> extends HubTab<Text> {
  group: Group
}

interface ModuleHubProps<Text extends string, Group extends string> {
  /** The view that other screens name when they open one of the tabs. */
  view: ViewKey
  testId: string
  icon: LucideIcon
  title: string
  subtitle?: string
  actions?: WorkspaceAction[]
  text: TextOf<Text>
  groups: { key: Group; label: Text; icon?: LucideIcon }[]
  tabs: readonly GroupedTab<Text, Group>[]
  /** How many things wait in a tab, by its key. */
  waiting?: Record<string, number | null | undefined>
}

/** A module whose screens are tabs in groups. */
export function ModuleHub<Text extends string, Group extends string>(props: ModuleHubProps<Text, Group>) {
  const { view, text, groups, tabs, waiting = {}, ...frame } = props
  const { lang } = useLanguage()
  const hub = useHubTabs(view, tabs)
  const branches = groups.flatMap(({ key, label, icon }) => {
    const [first, ...others] = hub.tabs
      .filter(({ group }) => group === key)
      .map(tab => ({ key: tab.key, label: text(lang, tab.label), badge: waiting[tab.key] ?? 0 }))
    return first ? [{ key, label: text(lang, label), icon, tabs: [first, ...others] as [typeof first] }] : []
  })
  return (
    <ModuleWorkspace {...frame} pilot={view} branches={branches} tab={hub.tab?.key ?? ''} onTab={hub.setTab}>
      <HubScreen hub={hub} text={text} />
    </ModuleWorkspace>
  )
}
