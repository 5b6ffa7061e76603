import type { LeafKey } from '../../foundation/access/tabs'
import type { ViewKey } from '../../foundation/access/views'

/** What the guide says, in both languages. */
export interface GuideText {
  ar: string
  en: string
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
  steps: GuideText[]
  tips: GuideText[]
}
