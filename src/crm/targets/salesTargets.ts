import type { Lang } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import type { SalesTargetFigures } from './jsonColumns'
import { targetText } from './texts'

export interface TargetValues {
  /** Of the target that is changed; none for a new one. */
  id: string | null
  period: string
  owner_name: string
  target_amount: number
  commission_pct: number
}

export const personOf = ({ owner }: Pick<SalesTargetFigures, 'owner'>, lang: Lang): string =>
  shownPerson(owner, lang) || targetText(lang, 'unassigned')
