/*
 * Picks the server-paged table that a long report shows first, and the days it covers. registerOf
 * pairs one of four page sources with a question of two dates, and the source adds its fixed
 * parameters to that question. The sources are made once here, so a kind gets the same pages
 * object on each call, while the question is a new object every time.
 */
import type { Pages } from '../../../foundation/backend/serverPages'
import { pagesOf } from '../../../foundation/backend/serverPages'
import { quarterRange } from '../monthlyFigures'
import type { ReportChoices } from './platformReports'
import type { PlatformReportKind } from './reportKinds'

interface Register {
  pages: Pages<Period, { id: string }, Record<string, number>>
  question: Period
}

interface Period {
  p_from: string
  p_to: string
}

/**
 * The three document registers call one procedure and differ only in p_kind; null names neither
 * kind, for the report that needs both.
 */
const invoices = pagesOf('platform_register_page', (period: Period) => ({ p_kind: 'invoice', ...period }))
const creditNotes = pagesOf('platform_register_page', (period: Period) => ({ p_kind: 'credit_note', ...period }))
const documents = pagesOf('platform_register_page', (period: Period) => ({ p_kind: null, ...period }))
const expenses = pagesOf('platform_expenses_page', (period: Period) => ({ p_oldest: true, ...period }))

/** The first table of a report whose rows are too many for one answer. */
export function registerOf(kind: PlatformReportKind, { from, to, year, quarter }: ReportChoices): Register | null {
  const question = { p_from: from, p_to: to }
  if (kind === 'sales_reg') return { pages: invoices, question }
  if (kind === 'credit_reg') return { pages: creditNotes, question }
  if (kind === 'exp_reg') return { pages: expenses, question }
  if (kind !== 'vat_detail') return null
  // The chosen from and to are ignored here: the quarter alone sets both dates.
  const days = quarterRange(year, quarter)
  return { pages: documents, question: { p_from: days.from, p_to: days.to } }
}
