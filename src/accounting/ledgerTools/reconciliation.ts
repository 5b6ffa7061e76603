import type { Lang } from '../../foundation/text/language'
import { pickLang } from '../../foundation/text/pickLang'
import { RECONCILIATION_CHECK_LABELS } from './texts'

/** What the documents come to, beside what the ledger holds of them. */
export interface ReconciliationCheck {
  check_key: string
  operational: number
  ledger: number
  diff: number
}

/** Half a halala is the least that anybody could see. */
export const differs = ({ diff }: Pick<ReconciliationCheck, 'diff'>): boolean => Math.abs(Number(diff)) >= 0.005

export const checkLabel = (key: string, lang: Lang): string => pickLang(RECONCILIATION_CHECK_LABELS[key], lang) ?? key
