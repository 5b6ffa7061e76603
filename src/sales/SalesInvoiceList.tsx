import { Eye, LoaderCircle, Plus } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import type {
  CompanySettings,
  Customer,
  InventoryItem,
  InvoiceNote,
  NewRow,
  PriceList,
  SalesInvoice,
} from '../foundation/backend/schema'
import { Modal } from '../foundation/kit/Modal'
import { NotLoaded } from '../foundation/kit/NotLoaded'
import { Segments } from '../foundation/kit/Segments'
import { iconBtnCls, inputCls, primaryBtnCls } from '../foundation/kit/theme'
import { confirmDiscard } from '../foundation/kit/unsavedGuard'
import { SERVER_PAGE_SIZE } from '../foundation/reference/invoicePaging'
import { FilterBar } from '../foundation/reports/FilterBar'
import { ListSummaryCards } from '../foundation/reports/ListSummaryCards'
import { ReportTable } from '../foundation/reports/ReportTable'
import { useLanguage } from '../foundation/text/language'
import { InvoiceViewer } from './InvoiceViewer'
import { invoiceListColumns } from './invoiceList/invoiceListColumns'
import { INVOICE_STATUSES, type InvoiceListRow } from './invoiceList/invoiceListRows'
import { useInvoiceList } from './invoiceList/useInvoiceList'
import { asPaymentMethod, PAYMENT_METHODS } from './paymentMethods'
import type { InvoiceNoteDraft } from './posting'
import { SalesInvoiceForm } from './SalesInvoiceForm'
import { salesText } from './texts'

interface SalesInvoiceListProps {
  invoices: SalesInvoice[]
  /** The invoices are on their way. */
  loading?: boolean
  /** Given when the invoices could not be read. */
  onRetry?: () => void
  /** False when the invoice wasn't stored. */
  addInvoice: (invoice: NewRow<'invoices'>) => Promise<false | undefined>
  addInvoiceNote: (invoice: SalesInvoice, note: InvoiceNoteDraft) => Promise<InvoiceNote | null>
  invoiceNotes?: InvoiceNote[]
  customers: Customer[]
  inventory: InventoryItem[]
  settings: CompanySettings | null
  /** A new stamp opens the form of a new invoice. */
  autoOpenForm?: number | null
  onAutoOpenHandled?: () => void
  hideTitle?: boolean
  priceLists?: PriceList[]
  /** Who sells; null where invoices name nobody. */
  salesperson?: string | null
  canCancelInvoice?: boolean
}

const NO_NOTES: InvoiceNote[] = []
const isCounted = (row: InvoiceListRow) => !row._muted

/** All sales invoices, and the way to a new one. */
export function SalesInvoiceList(props: SalesInvoiceListProps) {
  const { invoices, loading = false, onRetry, invoiceNotes = NO_NOTES, addInvoice, settings } = props
  const { autoOpenForm, onAutoOpenHandled } = props
  const { t, lang } = useLanguage()
  const [viewed, setViewed] = useState<string>()
  /** Stands for the open form of a new invoice. */
  const [writing, setWriting] = useState<object | null>(null)
  const list = useInvoiceList(invoices, invoiceNotes, loading)
  const { bar, status, method, server, pending } = list

  const columns = useMemo(() => invoiceListColumns(t, lang), [t, lang])
  const viewedInvoice = useMemo(() => invoices.find(({ id }) => id === viewed) ?? null, [invoices, viewed])

  useEffect(() => {
    if (!autoOpenForm) return
    setWriting(current => current ?? {})
    onAutoOpenHandled?.()
  }, [autoOpenForm, onAutoOpenHandled])

  async function save(invoice: NewRow<'invoices'>) {
    const stored = (await addInvoice(invoice)) !== false
    // Its form may have been given up meanwhile, and the next one begun.
    if (stored) setWriting(current => (current === writing ? null : current))
  }

  function closeForm() {
    if (confirmDiscard()) setWriting(null)
  }

  return (
    <div className="grid grid-cols-1 gap-4">
      <header className="flex flex-wrap items-center gap-3">
        {!props.hideTitle && <h1 className="text-xl font-semibold text-slate-900">{t('sales_invoices')}</h1>}
        <button
          type="button"
          data-testid="inv-list-new"
          onClick={() => setWriting({})}
          className={`${primaryBtnCls} ms-auto`}
        >
          <Plus aria-hidden className="size-4" />
          {t('new_invoice')}
        </button>
      </header>

      {onRetry && !loading && invoices.length === 0 ? (
        <NotLoaded id="inv-list" onRetry={onRetry} />
      ) : (
        <>
          <FilterBar {...bar} partyLabel={t('customer')} placeholder={t('search_invoice')} />
          {pending ? <SummaryPlace /> : <ListSummaryCards kind="sales" rows={list.counted} summary={server?.summary} />}
          {/* So many columns fit on a laptop only when they stand close. */}
          <div className="[&_:is(td,th)]:px-2">
            <ReportTable
              id="inv-list"
              title={t('sales_invoices')}
              exportName="sales-invoices"
              index
              orientation="landscape"
              pageSize={SERVER_PAGE_SIZE}
              initialSort={{ key: 'date', dir: 'desc' }}
              empty={t(pending ? 'ss_loading' : 'no_matching_invoices')}
              columns={columns}
              rows={list.rows}
              totalWhere={isCounted}
              period={list.range}
              filters={[
                [t('status'), status === 'all' ? '' : t(`status_${status}`)],
                [t('payment'), method === 'all' ? '' : t(method)],
                [t('customer'), bar.party],
                [t('search'), bar.q],
              ]}
              extraNotes={[`${t('status_canceled')}: ${salesText(lang, 'canceled_rows')}`]}
              {...(server && {
                hideTotals: true,
                serverPage: { total: server.summary?.rowCount ?? 0, page: server.page, setPage: server.setPage },
                exportAll: server.fetchAll,
              })}
              toolbar={
                <>
                  <Segments
                    label={t('status')}
                    options={[
                      { key: 'all', label: t('all') },
                      ...INVOICE_STATUSES.map(key => ({ key, label: t(`status_${key}`) })),
                    ]}
                    selected={status}
                    onSelect={list.setStatus}
                    testId="inv-status"
                  />
                  <select
                    data-testid="inv-pay-filter"
                    aria-label={t('payment')}
                    value={method}
                    onChange={({ target }) => list.setMethod(asPaymentMethod(target.value) ?? 'all')}
                    className={`${inputCls} w-auto!`}
                  >
                    <option value="all">{`${t('payment')}: ${t('all')}`}</option>
                    {PAYMENT_METHODS.map(one => (
                      <option key={one} value={one}>
                        {t(one)}
                      </option>
                    ))}
                  </select>
                </>
              }
              onRowClick={({ id }) => setViewed(id)}
              rowActions={({ id }) => (
                <button
                  type="button"
                  data-testid={`inv-view-${id}`}
                  title={t('view_print')}
                  aria-label={t('view_print')}
                  onClick={() => setViewed(id)}
                  className={iconBtnCls}
                >
                  {loading && id === viewed ? (
                    <LoaderCircle aria-hidden className="size-4 animate-spin" />
                  ) : (
                    <Eye aria-hidden className="size-4" />
                  )}
                </button>
              )}
            />
          </div>
        </>
      )}

      <Modal open={writing !== null} size="drawer" title={t('new_invoice')} onClose={closeForm}>
        <SalesInvoiceForm
          onSave={save}
          onClose={closeForm}
          customers={props.customers}
          inventory={props.inventory}
          priceLists={props.priceLists}
          salesperson={props.salesperson}
          settings={settings}
        />
      </Modal>
      <InvoiceViewer
        invoice={writing ? null : viewedInvoice}
        settings={settings}
        onClose={() => setViewed(undefined)}
        invoiceNotes={invoiceNotes}
        onIssueNote={props.addInvoiceNote}
        canCancel={props.canCancelInvoice}
      />
    </div>
  )
}

/** Keeps the place of the summary's cards until there is one. */
function SummaryPlace() {
  return (
    <div aria-hidden className="grid gap-4 motion-safe:animate-pulse">
      <div className="h-27.5 rounded-xl bg-slate-100 max-xl:h-58" />
      <div className="h-66 rounded-xl bg-slate-100" />
    </div>
  )
}
