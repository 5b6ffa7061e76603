import { quickLinks, viewOfLeaf } from '../../foundation/access/quickLinks'
import type { ViewKey } from '../../foundation/access/views'
import type { ScreenHint } from '../../foundation/kit/navHints'
import { plain } from '../../foundation/text/textSearch'
import type { GuideDepartment, GuideText } from './catalogue'

/** Something that a department offers, and where it opens. */
export interface GuideService extends GuideText {
  /** The department, or the sidebar's entry that has the link. */
  key: string
  view: ViewKey
  tab: string
  /** What to tell the view instead of the tab. */
  hint?: ScreenHint
  locked: boolean
}

/** What a department offers, in order, and what of that the user's rights lock. */
export function departmentServices(
  { id, entry, tabs, links = [] }: GuideDepartment,
  allowedViews: readonly string[],
): GuideService[] {
  if (tabs)
    return tabs.map(({ view = entry, ...tab }) => ({ ...tab, key: id, view, locked: !allowedViews.includes(view) }))
  return links.flatMap(leaf =>
    quickLinks(leaf, allowedViews).map(({ ar, en, tab, hint, to, locked }) => ({
      ar,
      en,
      key: leaf,
      view: to ?? viewOfLeaf(leaf),
      tab,
      hint,
      locked,
    })),
  )
}

/** Whether a department is about what the user seeks. Its steps and tips name too much to count. */
export function speaksOf(department: GuideDepartment, services: GuideText[], query: string): boolean {
  const wanted = plain(query.trim())
  const said = [department.title, department.about, ...services]
  return said.some(({ ar, en }) => plain(ar).includes(wanted) || plain(en).includes(wanted))
}
