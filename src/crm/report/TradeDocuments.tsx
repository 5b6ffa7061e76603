/*
 * Opens a dialog with the sales or other trade documents that a report figure is made of, 50 to a
 * page. The question that gave the figure is passed on unchanged to trade_documents, with only the
 * page's limit and offset added. useServerPage calls readPage and hands back rows, count and
 * error, which decide between the table, the loading screen and a retry.
 */
import { supabase } from '../../foundation/backend/client'
import type { Procedures } from '../../foundation/backend/schema'
import { type ServerPage, useServerPage } from '../../foundation/backend/serverPages'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { Pager } from '../../foundation/lists/pages/Pager'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatMoney, SAR } from '../../foundation/text/numbers'
import type { TradeDocument } from './jsonColumns'
import { tradeReportText } from './texts'

export type TradeQuestion = Procedures['trade_documents']['Args']

const PAGE_SIZE = 50

/**
 * Limit and offset come after the spread, so the page asked for wins over any such value in the
 * question. An error is thrown for useServerPage to pick up, and summary is null because this list
 * has none.
 */
async function readPage(
  question: TradeQuestion,
  p_limit: number,
  p_offset: number,
): Promise<ServerPage<TradeDocument, null>> {
  const { data, error } = await supabase.rpc('trade_documents', { ...question, p_limit, p_offset })
  if (error) throw error
  return { ...data, summary: null }
}

const adjustedColumn = (lang: Lang): ReportColumn<TradeDocument> => ({
  key: 'worth',
  label: tradeReportText(lang, 'after'),
  type: 'money',
  value: ({ worth }) => worth,
  render: ({ worth }) => SAR(worth),
})

const columns = (lang: Lang, partyLabel: string, adjusted: boolean): ReportColumn<TradeDocument>[] => [
  { key: 'number', label: tradeReportText(lang, 'num'), strong: true, ltr: true },
  { key: 'date', label: tradeReportText(lang, 'date'), type: 'date' },
  { key: 'party', label: partyLabel, card: 'name' },
  {
    key: 'total',
    label: tradeReportText(lang, 'total'),
    type: 'money',
    card: 'figure',
    value: ({ total }) => total,
    // The total is written in the document's own currency, whereas worth in the adjusted column is
    // written in riyals.
    currency: row => row.currency,
    render: ({ total, currency }) => formatMoney(total, currency),
  },
  // Figures of sales count what is left of a document.
  ...(adjusted ? [adjustedColumn(lang)] : []),
]

/**
 * A document without worth takes its total and so counts as unadjusted. A total of 1,000 with a
 * worth of 800 is adjusted. One such row among those loaded brings in the extra column, for sales
 * only, so it can come and go from page to page.
 */
const isAdjusted = ({ total, worth = total }: TradeDocument) => worth !== total

interface TradeDocumentsProps {
  title: string
  partyLabel: string
  question: TradeQuestion
  onClose: () => void
}

/** The documents behind a figure, the latest first. */
export function TradeDocuments({ title, partyLabel, question, onClose }: TradeDocumentsProps) {
  const { lang } = useLanguage()
  const { rows, count, page, setPage, error, retry } = useServerPage(readPage, question, { size: PAGE_SIZE })
  // With 120 documents the third page has page 2: first is 100 and the range reads 101–120 / 120,
  // as the end is held at the count.
  const first = page * PAGE_SIZE
  return (
    <Modal open wide title={`${title}${count === null ? '' : ` (${count})`}`} onClose={onClose}>
      <div data-testid="trade-documents" className="grid gap-3">
        {error ? (
          <NotLoaded id="trade-documents" onRetry={retry} />
        ) : count === null ? (
          <ScreenLoading />
        ) : (
          <DataTable
            noSort
            cols={columns(lang, partyLabel, question.p_kind === 'sales' && rows.some(isAdjusted))}
            rows={rows}
          />
        )}
        {count !== null && count > PAGE_SIZE && (
          <Pager
            range={`${first + 1}–${Math.min(first + PAGE_SIZE, count)} / ${count}`}
            page={page}
            pages={Math.ceil(count / PAGE_SIZE)}
            onPage={setPage}
          />
        )}
      </div>
    </Modal>
  )
}
