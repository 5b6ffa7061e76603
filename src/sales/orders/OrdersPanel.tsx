import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { thenShow } from '../../foundation/backend/lostAnswers'
import { useServerPage, useTypedText } from '../../foundation/backend/serverPages'
import { useNewForm } from '../../foundation/forms/useNewForm'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { OnceRead, type OnceReadProps } from '../../foundation/kit/screens/OnceRead'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { type CrudRowAction, CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { canMove, statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { DeliveryForm } from './DeliveryForm'
import type { ListedOrder } from './jsonColumns'
import { OrderDetails } from './OrderDetails'
import { SalesOrderForm, type SalesOrderFormProps } from './SalesOrderForm'
import { decideOrder, orderPages, saveDelivery, saveOrder, takeBackDelivery } from './salesOrderSteps'
import { ORDER_STATUSES, orderText } from './texts'

interface OrdersPanelProps extends Omit<SalesOrderFormProps, 'onSave'> {
  /** The database has the tables. */
  ready: boolean
  /** Whether the user decides on drafts. */
  canConfirm: boolean
  /** Who works. */
  actor: string
  /** What orders begin with, as long as it isn't there. */
  unread?: OnceReadProps['unread']
}

const PAGE_SIZE = 20

type Dialog = { shows: 'form' } | { shows: 'delivery' | 'details'; order: ListedOrder }

/** What customers ordered, and how much of it they have. */
export function OrdersPanel({ ready, canConfirm, actor, unread, ...catalogue }: OrdersPanelProps) {
  const { t, lang } = useLanguage()
  const [dialog, setDialog] = useState<Dialog>()
  const [query, setQuery] = useState('')
  useNewForm(ready && (() => setDialog({ shows: 'form' })))
  const sought = useTypedText(query.trim()) ?? ''
  const orders = useServerPage(orderPages, sought, { size: PAGE_SIZE, enabled: ready })
  const columns = useMemo(() => orderColumns(lang), [lang])

  if (!ready) {
    return (
      <Notice missing tone="warn" testId="orders-not-ready">
        {orderText(lang, 'not_ready')}
      </Notice>
    )
  }

  const close = () => setDialog(undefined)
  const take = <Saved,>(step: Promise<Saved>): Promise<Saved> => thenShow(step, orders.retry)

  const actions: CrudRowAction<ListedOrder>[] = [
    {
      key: 'confirm',
      testId: 'so-confirm',
      label: orderText(lang, 'confirm'),
      show: ({ status }) => canConfirm && canMove(ORDER_STATUSES, status, 'confirmed'),
      onClick: order => take(decideOrder(order, true)),
    },
    {
      key: 'cancel',
      testId: 'so-cancel',
      label: orderText(lang, 'cancel'),
      asks: true,
      show: ({ status }) => canConfirm && status === 'draft',
      onClick: order => take(decideOrder(order, false)),
    },
    {
      // Somebody else may rely on it already.
      key: 'withdraw',
      testId: 'so-withdraw',
      label: orderText(lang, 'cancel_order'),
      asks: true,
      more: true,
      show: ({ status }) => canConfirm && status === 'confirmed',
      onClick: order => take(decideOrder(order, false)),
    },
    {
      key: 'deliver',
      testId: 'so-deliver',
      label: orderText(lang, 'deliver'),
      show: ({ status }) => canMove(ORDER_STATUSES, status, 'delivered'),
      onClick: order => setDialog({ shows: 'delivery', order }),
    },
  ]
  const newButton = (testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={() => setDialog({ shows: 'form' })} className={look}>
      <Plus aria-hidden className="size-4" />
      {orderText(lang, 'new_order')}
    </button>
  )
  const none = orders.count === 0 && !sought

  return (
    <div data-testid="orders-panel" className="grid grid-cols-1 gap-3">
      <PageHeading title={orderText(lang, 'orders')} actions={newButton('so-new', primaryBtnCls)} />
      <Notice tone="info">{orderText(lang, 'note')}</Notice>
      {orders.error && orders.count === null ? (
        <NotLoaded id="so" onRetry={orders.retry} />
      ) : (
        <div data-testid={none ? 'so-empty' : undefined}>
          <ReportTable
            id="so"
            noExport
            pageSize={PAGE_SIZE}
            columns={columns}
            rows={orders.rows}
            serverPage={{ total: orders.count ?? 0, page: orders.page, setPage: orders.setPage }}
            empty={orders.count === null ? t('ss_loading') : orderText(lang, none ? 'empty' : 'none_found')}
            first={none && { action: newButton('so-first', secondaryBtnCls) }}
            toolbar={
              !none && (
                <SearchBox
                  testId="so-search"
                  value={query}
                  onChange={setQuery}
                  placeholder={orderText(lang, 'search')}
                />
              )
            }
            rowTestId="so-row"
            onRowClick={order => setDialog({ shows: 'details', order })}
            rowActions={order => <CrudRowActions id="so" row={order} actions={actions} />}
          />
        </div>
      )}

      <Modal open={dialog?.shows === 'form'} wide title={orderText(lang, 'new_order')} onClose={close}>
        <OnceRead id="so-form" unread={unread}>
          <SalesOrderForm {...catalogue} onSave={order => take(saveOrder(order))} />
        </OnceRead>
      </Modal>
      {dialog?.shows === 'delivery' && (
        <Modal open title={`${orderText(lang, 'deliver')} · ${ltr(dialog.order.number)}`} onClose={close}>
          <DeliveryForm order={dialog.order} actor={actor} onSave={delivery => take(saveDelivery(delivery))} />
        </Modal>
      )}
      {dialog?.shows === 'details' && (
        <Modal open title={ltr(dialog.order.number)} onClose={close}>
          <OrderDetails
            order={orders.rows.find(({ id }) => id === dialog.order.id) ?? dialog.order}
            onTakeBack={delivery => take(takeBackDelivery(delivery))}
          />
        </Modal>
      )}
    </div>
  )
}

const orderColumns = (lang: Lang): ReportColumn<ListedOrder>[] => [
  { key: 'number', label: orderText(lang, 'number'), strong: true, ltr: true, noSort: true },
  { key: 'customer_name', label: orderText(lang, 'customer'), noSort: true, card: 'plain' },
  { key: 'total', label: orderText(lang, 'total'), type: 'money', noSort: true },
  { ...statusColumn(ORDER_STATUSES, lang), noSort: true, card: 'plain' },
]
