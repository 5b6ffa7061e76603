import { type QuickLink, quickLinks } from '../../foundation/access/quickLinks'
import type { LeafKey } from '../../foundation/access/tabs'
import { plain } from '../../foundation/text/textSearch'
import type { GuideDepartment, GuideText } from './catalogue'

/** Something that a department offers, and where it opens. */
export interface GuideService extends QuickLink {
  leaf: LeafKey
}

export function departmentServices({ links }: GuideDepartment, rights: readonly string[]): GuideService[] {
  const services = links.flatMap(leaf => quickLinks(leaf, rights).map(link => ({ ...link, leaf })))
  return services.filter(service => {
    // Two entries of the sidebar can hold the same service, and the user may open only one of them.
    const ways = services.filter(({ en }) => en === service.en)
    return service === (ways.find(({ locked }) => !locked) ?? ways[0])
  })
}

/** Whether a department is about what the user seeks. Its steps and tips name too much to count. */
export function speaksOf(department: GuideDepartment, services: GuideText[], query: string): boolean {
  const wanted = plain(query.trim())
  const said = [department.title, department.about, ...services]
  return said.some(({ ar, en }) => plain(ar).includes(wanted) || plain(en).includes(wanted))
}
