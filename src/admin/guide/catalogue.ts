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

/** A service of a department that is a tab of its own module. */
export interface GuideTab extends GuideText {
  tab: string
  /** The view to open; the department's own where none is named. */
  view?: ViewKey
}

export interface GuideDepartment {
  /** Also names its pictures. */
  id: string
  icon: string
  /** The view that the department opens. */
  entry: ViewKey
  /** The sidebar's entries whose quick links are its services. */
  links?: string[]
  /** Its services, where the sidebar has no quick links to them. */
  tabs?: GuideTab[]
  title: GuideText
  about: GuideText
  steps: GuideLine[]
  tips: GuideText[]
}
