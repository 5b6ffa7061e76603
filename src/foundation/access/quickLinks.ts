import type { ScreenHint } from '../kit/screens/navHints'
import { type LeafKey, mayOpenTab, tabsUnder } from './tabs'
import type { ViewKey } from './views'

/** What stands under an entry of the sidebar, and leads straight into a view. */
export interface QuickLink {
  /** Of its tab. */
  key: string
  ar: string
  en: string
  view: ViewKey
  hint: ScreenHint
  /** The user lacks the right to it. */
  locked: boolean
}

/** The view behind an entry of the sidebar; two of them are parts of purchasing. */
export const viewOfLeaf = (leaf: LeafKey): ViewKey => (leaf === 'warehouses' || leaf === 'logistics' ? 'scm' : leaf)

const MAINTENANCE: QuickLink = {
  key: 'maintenance',
  ar: 'طلب صيانة',
  en: 'Maintenance request',
  view: 'requests',
  hint: { newType: 'maintenance' },
  locked: false,
}

/** What stands on the screens behind these links under names of its own, each as a link to its place. */
export const quickParts = (leaf: LeafKey, rights: readonly string[]): (QuickLink & { also?: string })[] =>
  tabsUnder(leaf).flatMap(tab =>
    (tab.parts ?? []).map(({ section, ...part }) => ({
      ...part,
      key: `${tab.key}-${section ?? 'part'}`,
      view: tab.view,
      locked: !mayOpenTab(tab, rights),
      hint: { tab: tab.key, openId: section },
    })),
  )

export function quickLinks(leaf: LeafKey, rights: readonly string[]): QuickLink[] {
  const links = tabsUnder(leaf).map(tab => {
    const { key, ar, en, view } = tab
    return { key, ar, en, view, hint: { tab: key }, locked: !mayOpenTab(tab, rights) }
  })
  return leaf === 'fixed_assets' ? [...links, MAINTENANCE] : links
}
