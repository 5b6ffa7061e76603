import type { LeafKey } from '../../foundation/access/tabs'
import type { ViewKey } from '../../foundation/access/views'

/** What the guide says, in both languages. */
export interface GuideText {
  ar: string
  en: string
}

/** A sentence about something that may be done elsewhere. */
export interface GuideLine extends GuideText {
  /** Where that is. The guide says so while it isn't built yet. */
  at?: ViewKey
}

export interface GuideDepartment {
  /** Also names its pictures. */
  id: string
  icon: string
  /** The view that the department opens. */
  entry: ViewKey
  /** The entries of the sidebar whose links are its services. */
  links: LeafKey[]
  title: GuideText
  about: GuideText
  steps: GuideLine[]
  tips: GuideText[]
}
