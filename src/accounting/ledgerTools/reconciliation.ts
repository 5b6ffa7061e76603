import type { Procedures } from '../../foundation/backend/schema'
import type { Lang } from '../../foundation/text/language'
import { num, textOf } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { RECONCILIATION_CHECK_LABELS } from './texts'

/** What the documents come to, beside what the ledger holds of them. */
export interface ReconciliationCheck {
  check_key: string
  operational: number
  ledger: number
  diff: number
}

/** The checks of an answer; none where there was no answer. */
export const checksOf = (answer: Procedures['ledger_reconciliation']['Returns'] | null): ReconciliationCheck[] =>
  (answer ?? []).map(({ check_key, operational, ledger, diff }) => ({
    check_key: textOf(check_key),
    operational: num(operational),
    ledger: num(ledger),
    diff: num(diff),
  }))

/** Less than half a halala is nothing. */
export const differs = ({ diff }: Pick<ReconciliationCheck, 'diff'>): boolean => Math.abs(diff) >= 0.005

export const checkLabel = (key: string, lang: Lang): string => pickLang(RECONCILIATION_CHECK_LABELS[key], lang) ?? key
