/*
 * Lists quotes page by page from the server, moves them from status to status, and opens the
 * dialogs for writing, reading and excepting one. A row action goes through press and move to
 * moveQuote; when the answer is over_limit, the exception dialog opens and calls move again with a
 * reason. After a change the page and the figure of undecided quotes are read again, so the list
 * shows what the server holds rather than a local guess. Which actions a row offers follows from
 * QUOTE_STATUS_STYLES and from whether the quote has lapsed.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { thenShow } from '../../foundation/backend/lostAnswers'
import type { Customer, PriceList, Quotation } from '../../foundation/backend/schema'
import { useServerPage, useTypedText } from '../../foundation/backend/serverPages'
import { useFigures } from '../../foundation/backend/useFigures'
import { useNewForm } from '../../foundation/forms/useNewForm'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast, tellMarkedSent, tellSaved } from '../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { OnceRead, type OnceReadProps } from '../../foundation/kit/screens/OnceRead'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { type CrudRowAction, CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import type { People } from '../../foundation/records/peopleFinder'
import { canMove } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, type Translate, useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import type { Items } from '../../inventory/itemSearch'
import { CreditException } from './CreditException'
import { CreditWatch } from './CreditWatch'
import { QuotationForm } from './QuotationForm'
import { QuoteDetails } from './QuoteDetails'
import { moveQuote, quotePages, saveQuote } from './quotationSteps'
import { isQuoteLapsed, QUOTE_STATUS_STYLES } from './quotations'
import { quotationText } from './texts'

interface QuotationsTabProps {
  /** The database has the table. */
  ready: boolean
  customers: People<Customer>
  items: Items
  priceLists: PriceList[]
  /** The price lists, as long as they aren't there. */
  unread?: OnceReadProps['unread']
  /** May accept what is over a credit limit. */
  canOverride: boolean
  /** Who works. */
  actor: string
}

/**
 * Used for both the server's pages and the table, which must agree on how many rows make a page.
 */
const PAGE_SIZE = 20

/**
 * One value for all dialogs, so no two are open at once. The quote in it is the row as it was when
 * the dialog opened; a later reading of the list does not change it.
 */
type Dialog = { shows: 'form' } | { shows: 'details' | 'exception'; quote: Quotation }

/** What was offered to customers, what became of it, and how much credit they have left. */
export function QuotationsTab(props: QuotationsTabProps) {
  const { ready, customers, items, priceLists, unread, canOverride, actor } = props
  const { t, lang } = useLanguage()
  const [dialog, setDialog] = useState<Dialog>()
  const [query, setQuery] = useState('')
  // Passes false until the table is there, so the form can't be opened before quotes can be
  // stored.
  useNewForm(ready && (() => setDialog({ shows: 'form' })))
  // An empty search becomes '', which quotePages sends as null.
  const sought = useTypedText(query.trim()) ?? ''
  const quotes = useServerPage(quotePages, sought, { size: PAGE_SIZE, enabled: ready })
  // Nothing here shows this figure; only its retry is used, to have it read again once a quote has
  // changed.
  const undecided = useFigures('undecided_quotes', {})
  const today = todayISO()
  // The day is part of the columns because a quote lapses by date alone: the status text must be
  // worked out anew when the day changes, even if the rows are the same.
  const columns = useMemo(() => quoteColumns(t, lang, today), [t, lang, today])

  // Stands below the hooks on purpose: React needs the same hooks in the same order on each
  // render, and ready may change while the screen is open.
  if (!ready) {
    return (
      <Notice tone="warn" testId="sales-not-ready">
        {t('sw_run_sql')}
      </Notice>
    )
  }

  function showChanges() {
    quotes.retry()
    undecided.retry()
  }

  // Returns true only when the quote was moved. The first attempt to accept has no reason and may
  // end in over_limit, which opens the exception dialog. The second comes from that dialog with a
  // reason; a failure then counts as 'failed', is told by moveQuote, and gives false to the form
  // there.
  async function move(quote: Quotation, status: Quotation['status'], reason?: string) {
    const outcome = await thenShow(moveQuote({ quote, status, by: actor, reason }), showChanges)
    if (outcome === 'over_limit') setDialog({ shows: 'exception', quote })
    return outcome === 'moved'
  }

  // Adds the message of success to move, and stays silent otherwise because the failure was told
  // or the exception dialog has opened. Accepting from that dialog calls move directly and does
  // not pass through here.
  async function press(quote: Quotation, status: Quotation['status']) {
    if (!(await move(quote, status))) return
    // No order or invoice follows by itself.
    if (status === 'accepted') {
      showToast(fillTemplate(quotationText(lang, 'accepted'), { name: ltr(quote.number) }), 'success')
    } else (status === 'sent' ? tellMarkedSent : tellSaved)(quote.number)
  }

  // Builds a row action that appears only where the status table allows the move, so the buttons
  // and the table can't drift apart.
  const step = (key: string, status: Quotation['status'], label: string): CrudRowAction<Quotation> => ({
    key,
    label,
    onClick: quote => press(quote, status),
    show: quote => canMove(QUOTE_STATUS_STYLES, quote.status, status),
  })
  // A draft offers send and reject. A sent quote offers accept and reject; once lapsed, accept
  // stays visible but disabled, and expire appears. The overrides must follow the spread: expire
  // replaces the usual show, which would offer it for a quote that is still open.
  const steps: CrudRowAction<Quotation>[] = [
    step('send', 'sent', t('qt_send')),
    { ...step('accept', 'accepted', t('qt_accept')), disabled: quote => isQuoteLapsed(quote, today) },
    { ...step('expire', 'expired', QUOTE_STATUS_STYLES.expired[lang]), show: quote => isQuoteLapsed(quote, today) },
    step('reject', 'rejected', t('qt_reject')),
  ]
  const close = () => setDialog(undefined)
  // True only when there are no quotes at all. A search without results is not empty in this
  // sense, so the search box stays and the text can be changed. While count is null it is false as
  // well.
  const isEmpty = quotes.count === 0 && !sought

  // An error replaces the table only if no count was ever read; otherwise the rows already there
  // stay. A count of null without an error means the first page is still on its way.
  return (
    <div
      data-testid="quotes-tab"
      className="grid grid-cols-1 items-start gap-x-4 gap-y-6 xl:grid-cols-[minmax(0,1fr)_19rem]"
    >
      <section data-testid="card-quotes" className="grid min-w-0 grid-cols-1 gap-3">
        <PageHeading
          title={t('qt_card')}
          actions={
            <button
              type="button"
              data-testid="qt-new"
              onClick={() => setDialog({ shows: 'form' })}
              className={primaryBtnCls}
            >
              <Plus aria-hidden className="size-4" />
              {t('qt_new')}
            </button>
          }
        />
        {quotes.error && quotes.count === null ? (
          <NotLoaded id="quotes" onRetry={quotes.retry} />
        ) : (
          <ReportTable
            id="quotes"
            noExport
            pageSize={PAGE_SIZE}
            columns={columns}
            rows={quotes.rows}
            serverPage={{ total: quotes.count ?? 0, page: quotes.page, setPage: quotes.setPage }}
            empty={
              quotes.count === null ? t('ss_loading') : isEmpty ? t('qt_empty') : quotationText(lang, 'none_found')
            }
            toolbar={
              !isEmpty && (
                <SearchBox
                  testId="quotes-search"
                  value={query}
                  onChange={setQuery}
                  placeholder={quotationText(lang, 'search')}
                />
              )
            }
            rowProps={({ id, status }) => ({ 'data-testid': `quote-${id}`, 'data-status': status })}
            onRowClick={quote => setDialog({ shows: 'details', quote })}
            rowActions={quote => <CrudRowActions id="qt" row={quote} actions={steps} />}
          />
        )}
      </section>
      <CreditWatch />

      <Modal open={dialog?.shows === 'form'} wide title={t('qt_new')} onClose={close}>
        <OnceRead id="qt-form" unread={unread}>
          <QuotationForm
            customers={customers}
            items={items}
            priceLists={priceLists}
            onSave={async quote => {
              // The form leaves out the author, who is added here. A null passes back to the form
              // unchanged and nothing is read again, as nothing was stored.
              const saved = await saveQuote({ ...quote, created_by: actor })
              if (saved) showChanges()
              return saved
            }}
          />
        </OnceRead>
      </Modal>
      {dialog?.shows === 'details' && (
        <Modal open title={ltr(dialog.quote.number)} onClose={close}>
          <QuoteDetails quote={dialog.quote} />
        </Modal>
      )}
      {dialog?.shows === 'exception' && (
        <Modal open title={t('cr_blocked_title')} onClose={close}>
          <CreditException
            quote={dialog.quote}
            canOverride={canOverride}
            onAccept={reason => move(dialog.quote, 'accepted', reason)}
          />
        </Modal>
      )}
    </div>
  )
}

/**
 * A lapsed quote is still stored as 'sent'; only its label differs. The badge keeps the tone of
 * 'sent', and data-status on the row shows the stored status too.
 */
const statusText = (quote: Quotation, t: Translate, lang: Lang, today: string): string =>
  isQuoteLapsed(quote, today) ? t('qt_lapsed') : QUOTE_STATUS_STYLES[quote.status][lang]

/**
 * Sorting is off because the table holds one server page: it would order those 20 rows and not the
 * whole list.
 */
const quoteColumns = (t: Translate, lang: Lang, today: string): ReportColumn<Quotation>[] => [
  {
    key: 'number',
    label: quotationText(lang, 'quote'),
    noSort: true,
    card: 'name',
    // The plain-text form of the cell that render draws. Missing parts are dropped before joining,
    // so a quote without a last day doesn't end in a stray dot. The cut to ten characters leaves
    // the date of a full timestamp.
    text: ({ number, customer_name, kind, valid_until }) =>
      [number, customer_name, t(`qt_kind_${kind}`), valid_until && `≤ ${valid_until.slice(0, 10)}`]
        .filter(Boolean)
        .join(' · '),
    // The direction follows the language, and ltr wraps the number and the date so that they read
    // left to right within an Arabic line.
    render: ({ number, customer_name, kind, valid_until }) => (
      <span dir={lang === 'en' ? 'ltr' : 'rtl'} className="block min-w-44 whitespace-normal">
        <span className="block font-semibold">
          {ltr(number)} · {apart(customer_name ?? '')}
        </span>
        <span className="block font-normal text-slate-600 text-xs">
          {t(`qt_kind_${kind}`)}
          {valid_until && ` · ${ltr(`≤ ${valid_until.slice(0, 10)}`)}`}
        </span>
      </span>
    ),
  },
  { key: 'total', label: t('qt_total'), type: 'money', noSort: true },
  {
    key: 'status',
    label: quotationText(lang, 'status'),
    noSort: true,
    card: 'plain',
    text: quote => statusText(quote, t, lang, today),
    render: quote => <Badge tone={QUOTE_STATUS_STYLES[quote.status].tone} text={statusText(quote, t, lang, today)} />,
  },
]
