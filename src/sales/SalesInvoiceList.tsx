import { Eye, LoaderCircle, Plus } from 'lucide-react'
import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import type {
  CompanySettings,
  Customer,
  InvoiceNote,
  NewRow,
  PriceList,
  SalesInvoice,
} from '../foundation/backend/schema'
import { RecordButton } from '../foundation/forms/RecordButton'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { tellSaved } from '../foundation/kit/notices/toasts'
import { OnceRead, type OnceReadProps } from '../foundation/kit/screens/OnceRead'
import { iconBtnCls, inputCls, primaryBtnCls, secondaryBtnCls } from '../foundation/kit/theme'
import { ChoiceMenu } from '../foundation/lists/filters/ChoiceMenu'
import { FilterBar } from '../foundation/lists/filters/FilterBar'
import { ListPage } from '../foundation/lists/ListPage'
import { ListSummaryCards } from '../foundation/lists/ListSummaryCards'
import { ReportTable } from '../foundation/lists/table/ReportTable'
import type { People } from '../foundation/records/peopleFinder'
import { statusesIn } from '../foundation/records/statuses'
import { SERVER_PAGE_SIZE } from '../foundation/reference/invoicePaging'
import { INVOICE_STATUSES } from '../foundation/tax/invoiceStatuses'
import { asInvoiceMethod, INVOICE_METHODS } from '../foundation/tax/paymentMethods'
import { sellerDataIssues } from '../foundation/tax/taxDataIssues'
import { useLanguage } from '../foundation/text/language'
import type { Items } from '../inventory/itemSearch'
import { InvoiceViewer } from './InvoiceViewer'
import { invoiceListColumns } from './invoiceList/invoiceListColumns'
import type { InvoiceListRow } from './invoiceList/invoiceListRows'
import { useInvoiceList } from './invoiceList/useInvoiceList'
import { useNotesOf } from './invoiceList/useNotesOf'
import { printInvoice } from './paper/printInvoice'
import type { InvoiceNoteDraft } from './posting'
import { SalesInvoiceForm } from './SalesInvoiceForm'
import { salesText } from './texts'

interface SalesInvoiceListProps {
  invoices: SalesInvoice[]
  /** The invoices are on their way. */
  loading?: boolean
  /** Given when the invoices could not be read. */
  onRetry?: () => void
  /** These are only a part of the invoices. */
  capped?: boolean
  /** They are so many that only those written here are given, and the server has the list. */
  long?: boolean
  /** The form of a new invoice opens, which needs customers and items. */
  onWrite?: () => void
  /** False when the invoice wasn't stored. */
  addInvoice: (invoice: NewRow<'invoices'>) => Promise<false | undefined>
  addInvoiceNote: (invoice: SalesInvoice, note: InvoiceNoteDraft) => Promise<InvoiceNote | null>
  /** Given where the user may not give money back: requests a return instead. */
  requestReturn?: (invoice: SalesInvoice, note: InvoiceNoteDraft) => unknown
  invoiceNotes?: InvoiceNote[]
  customers: People<Customer>
  inventory: Items
  settings: Partial<CompanySettings> | null
  /** A new stamp opens the form of a new invoice. */
  autoOpenForm?: number | null
  onAutoOpenHandled?: () => void
  hideTitle?: boolean
  priceLists?: PriceList[]
  /** The price lists, as long as they aren't there. */
  unread?: OnceReadProps['unread']
  /** Who sells; null where invoices name nobody. */
  salesperson?: string | null
  canCancelInvoice?: boolean
}

const NO_NOTES: InvoiceNote[] = []
const isCounted = (row: InvoiceListRow) => !row._muted

/** All sales invoices, and the way to a new one. */
export function SalesInvoiceList(props: SalesInvoiceListProps) {
  const { invoices, loading = false, capped = false, long = false, onWrite } = props
  const { invoiceNotes = NO_NOTES, addInvoice, settings } = props
  const { autoOpenForm, onAutoOpenHandled } = props
  const { t, lang } = useLanguage()
  const [viewed, setViewed] = useState<string>()
  /** The form of a new invoice is open. */
  const [writing, setWriting] = useState(false)
  const list = useInvoiceList({ invoices, invoiceNotes, loading, long })
  const { bar, status, method, server, pending } = list

  const none = !pending && !long && invoices.length === 0
  const onRetry = long ? server?.retry : props.onRetry
  const unread = long ? Boolean(server?.error) && list.rows.length === 0 : !loading && invoices.length === 0

  const columns = useMemo(() => invoiceListColumns(t, lang), [t, lang])
  const notes = useNotesOf(viewed, invoiceNotes, long)
  const viewedInvoice = notes && viewed ? list.invoiceOf(viewed) : null

  useEffect(() => {
    if (!autoOpenForm) return
    setWriting(true)
    onAutoOpenHandled?.()
  }, [autoOpenForm, onAutoOpenHandled])

  useEffect(() => {
    if (writing) onWrite?.()
  }, [writing, onWrite])

  /** The stored invoice that has yet to be told of: its number comes with its row. */
  const [stored, setStored] = useState<string>()
  const tellStored = useEffectEvent((invoice: SalesInvoice) => {
    setStored(undefined)
    const view = { label: t('view'), run: () => setViewed(invoice.id) }
    const print = { label: t('print'), run: () => printInvoice(invoice, { settings, notes: [], lang }) }
    // Without its seller an invoice isn't to be printed unseen.
    tellSaved(invoice.number ?? '', sellerDataIssues(settings).length > 0 ? [view] : [view, print])
  })
  useEffect(() => {
    const invoice = stored && invoices.find(({ id }) => id === stored)
    if (invoice) tellStored(invoice)
  }, [stored, invoices])

  async function save(invoice: NewRow<'invoices'>) {
    const saved = await addInvoice(invoice)
    if (saved !== false) setStored(invoice.id)
    return saved
  }

  const closeForm = () => setWriting(false)

  const newInvoice = (testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={() => setWriting(true)} className={look}>
      <Plus aria-hidden className="size-4" />
      {t('new_invoice')}
    </button>
  )

  return (
    <>
      <ListPage
        id="inv-list"
        title={props.hideTitle ? undefined : t('sales_invoices')}
        actions={newInvoice('inv-list-new', primaryBtnCls)}
        figures={
          (pending || server || !capped) && (
            <ListSummaryCards kind="sales" rows={list.counted} summary={server?.summary} unknown={pending} />
          )
        }
        onRetry={unread ? onRetry : undefined}
      >
        <ReportTable
          id="inv-list"
          title={t('sales_invoices')}
          exportName="sales-invoices"
          index
          orientation="landscape"
          pageSize={SERVER_PAGE_SIZE}
          initialSort={{ key: 'date', dir: 'desc' }}
          empty={t(pending ? 'ss_loading' : none ? 'no_invoices_yet' : 'no_matching_invoices')}
          first={none && { action: newInvoice('inv-list-first', secondaryBtnCls) }}
          columns={columns}
          rows={list.rows}
          totalWhere={isCounted}
          hideTotals={capped}
          period={list.range}
          filters={[
            [t('status'), status === 'all' ? '' : INVOICE_STATUSES[status][lang]],
            [t('payment'), method === 'all' ? '' : t(method)],
            [t('customer'), bar.party],
            [t('search'), bar.q],
          ]}
          extraNotes={[`${INVOICE_STATUSES.canceled[lang]}: ${salesText(lang, 'canceled_rows')}`]}
          {...(server && {
            hideTotals: true,
            serverPage: { total: server.summary?.rowCount ?? 0, page: server.page, setPage: server.setPage },
            exportAll: server.fetchAll,
          })}
          toolbar={
            <>
              <FilterBar {...bar} partyLabel={t('customer')} placeholder={t('search_invoice')} />
              <ChoiceMenu
                label={t('status')}
                prefix={`${t('status')}:`}
                options={[
                  { key: 'all', label: t('all') },
                  ...statusesIn(INVOICE_STATUSES).map(key => ({ key, label: INVOICE_STATUSES[key][lang] })),
                ]}
                selected={status}
                onSelect={list.setStatus}
                testId="inv-status"
              />
              <select
                data-testid="inv-pay-filter"
                aria-label={t('payment')}
                value={method}
                onChange={({ target }) => list.setMethod(asInvoiceMethod(target.value) ?? 'all')}
                className={`${inputCls} w-auto!`}
              >
                <option value="all">{`${t('payment')}: ${t('all')}`}</option>
                {INVOICE_METHODS.map(one => (
                  <option key={one} value={one}>
                    {t(one)}
                  </option>
                ))}
              </select>
            </>
          }
          onRowClick={({ id }) => setViewed(id)}
          rowActions={({ id }) => (
            <RecordButton
              testId={`inv-view-${id}`}
              name={t('view_print')}
              onClick={() => setViewed(id)}
              look={`${iconBtnCls} max-md:hidden`}
            >
              {id === viewed && !viewedInvoice ? (
                <LoaderCircle aria-hidden className="size-4 animate-spin" />
              ) : (
                <Eye aria-hidden className="size-4" />
              )}
            </RecordButton>
          )}
        />
      </ListPage>

      <Modal open={writing} size="drawer" title={t('new_invoice')} onClose={closeForm}>
        <OnceRead id="inv-form" unread={props.unread}>
          <SalesInvoiceForm
            onSave={save}
            onClose={closeForm}
            customers={props.customers}
            inventory={props.inventory}
            priceLists={props.priceLists}
            salesperson={props.salesperson}
            settings={settings}
          />
        </OnceRead>
      </Modal>
      <InvoiceViewer
        invoice={writing ? null : viewedInvoice}
        settings={settings}
        onClose={() => setViewed(undefined)}
        invoiceNotes={notes ?? NO_NOTES}
        onIssueNote={props.addInvoiceNote}
        onRequestReturn={props.requestReturn}
        canCancel={props.canCancelInvoice}
      />
    </>
  )
}
