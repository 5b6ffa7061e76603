import type { DateRange } from '../../foundation/lists/filters/periods'
import type { DocumentsFigures } from '../jsonColumns'
import { type Report, useReport } from '../useReport'

/** A year of most companies, which comes in one answer. */
const NEWEST = 20_000

interface Documents extends Report<DocumentsFigures> {
  /** The figures are those of all documents, but only the newest of these are there yet. */
  partial: boolean
}

/** The documents of a period. Where that has years of them, the newest come at once and all of them behind them. */
export function useDocuments(kind: 'sales' | 'purchases', period: DateRange): Documents {
  const newest = useReport('documents_report', period, { kind, limit: NEWEST })
  const { answer } = newest
  const enabled = answer !== null && answer.figures.count > NEWEST
  const all = useReport('documents_report', answer?.period ?? period, { kind, enabled })
  if (!enabled) return { ...newest, partial: false }
  if (all.answer && !all.stale) return { ...newest, answer: all.answer, partial: false }
  return all.onRetry ? { ...all, answer: null, partial: false } : { ...newest, partial: true }
}
