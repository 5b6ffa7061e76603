import { supabase } from '../../../foundation/backend/client'
import type { PlatformBankStatement } from '../../../foundation/backend/schema'
import { pagesOf, readServerPages } from '../../../foundation/backend/serverPages'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import type { ReportKpi, ReportSection, ReportSpec } from '../../../foundation/paper/reportSpec'
import { statusColumn } from '../../../foundation/records/statuses'
import type { Lang } from '../../../foundation/text/language'
import { ltr } from '../../../foundation/text/ltr'
import { formatAmount } from '../../../foundation/text/numbers'
import { currentLetterhead } from '../publisherLetterhead'
import type { BookEntry, ListedLine, ReconciliationSummary } from './jsonColumns'
import { bankText, LINE_STATUSES } from './texts'

export const statementLines = pagesOf('platform_bank_lines_page')

/** A statement with all its lines, and what the ledger has of its days beside them. */
export async function reconciliationReport(
  { id, account_label }: PlatformBankStatement,
  summary: ReconciliationSummary,
  lang: Lang,
): Promise<ReportSpec> {
  const [lines, { data: missing }] = await Promise.all([
    readServerPages(statementLines, { p_statement: id, p_filter: 'all' }, { size: 5000 }),
    supabase.rpc('platform_bank_off_statement', { p_statement: id }).throwOnError(),
  ])
  const money = (key: 'amount' | 'fee', label: 'amount' | 'fee_column') =>
    ({ key, label: bankText(lang, label), type: 'money', total: 'sum' }) as const
  const sum = (label: 'unmatched_in' | 'unmatched_out', amount: number): ReportKpi => ({
    label: bankText(lang, label),
    value: formatAmount(amount),
    tone: amount === 0 ? 'good' : 'bad',
  })
  const lineColumns: ReportColumn<ListedLine>[] = [
    { key: 'line_date', label: bankText(lang, 'date'), type: 'date' },
    { key: 'reference', label: bankText(lang, 'ref'), ltr: true },
    { key: 'description', label: bankText(lang, 'description') },
    money('amount', 'amount'),
    money('fee', 'fee_column'),
    statusColumn(LINE_STATUSES, lang),
  ]
  const offStatement = (kind: ListedLine['entry_kind']): ReportSection<BookEntry> => ({
    title: bankText(lang, kind === 'revenue' ? 'revenue_off' : 'expenses_off'),
    columns: [
      { key: 'date', label: bankText(lang, 'date'), type: 'date' },
      { key: 'name', label: bankText(lang, kind === 'revenue' ? 'customer' : 'vendor') },
      money('amount', 'amount'),
    ],
    rows: (missing ?? []).filter(entry => entry.kind === kind),
    empty: '—',
  })
  return {
    title: bankText(lang, 'report'),
    subtitle: `${account_label} · ${ltr(`${summary.from} → ${summary.to}`)}`,
    lang,
    settings: currentLetterhead(lang),
    orientation: 'landscape',
    kpis: [
      { label: bankText(lang, 'matched'), value: `${summary.matched} / ${summary.total}` },
      sum('unmatched_in', summary.unmatchedIn),
      sum('unmatched_out', summary.unmatchedOut),
    ],
    sections: [
      { title: bankText(lang, 'statement_lines'), columns: lineColumns, rows: lines },
      offStatement('revenue'),
      offStatement('expense'),
    ],
  }
}
