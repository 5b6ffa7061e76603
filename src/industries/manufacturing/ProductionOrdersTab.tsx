/*
 * Lists the production orders and runs their steps: planning, starting, finishing, cancelling and
 * deleting. The steps go through `take`, and the `version` that comes with it is handed to the
 * list. One `dialog` state holds whichever window is open together with the data it needs, so two
 * can't be open at once. Starting is the step with branches: it may lead to a question about
 * counted materials, to a list of shortages, or straight to a started order, and an answer to the
 * question runs `start` again.
 */
import { useState } from 'react'
import type { MfgOrder } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { type AskedAgain, isAskedAgain } from '../../foundation/forms/ConfirmButton'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast } from '../../foundation/kit/notices/toasts'
import type { CrudRowAction } from '../../foundation/lists/crud/CrudRowActions'
import { PagedList } from '../../foundation/lists/pages/PagedList'
import { useRereadLists } from '../../foundation/lists/pages/useRereadLists'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { canMove, statusColumn } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { CountedQuestion } from '../../inventory/CountedQuestion'
import { ShortageList } from '../frame/IssuedList'
import type { Shortage } from '../frame/materials'
import { useCanEdit } from '../frame/sectors'
import { useItemWarehouses } from '../frame/useItemWarehouses'
import { FinishForm } from './FinishForm'
import {
  cancelProduction,
  deleteProductionOrder,
  finishProduction,
  orderPages,
  saveProductionOrder,
  startProduction,
  workCentres,
} from './manufacturingSteps'
import { ProductionDetails } from './ProductionDetails'
import { ProductionOrderForm } from './ProductionOrderForm'
import { isLate, productOf } from './production'
import { manufacturingText, PRODUCTION_ORDER_FLOW } from './texts'

/**
 * Each variant carries just what its window shows. The `counted` one keeps the order as well as
 * the findings, because the answer has to start that same order.
 */
type Dialog =
  | { shows: 'form' }
  | { shows: 'finish' | 'details'; order: MfgOrder }
  | { shows: 'counted'; order: MfgOrder; found: AskedAgain }
  | { shows: 'short'; short: Shortage[] }

/**
 * One row is enough: it tells whether any bill is in force and gives the form its first choice.
 */
const LATEST_BOM = { p_active: true, p_limit: 1 }

/** What is being made: planned, begun and finished. */
export function ProductionOrdersTab() {
  const { lang } = useLanguage()
  const canEdit = useCanEdit('manufacturing')
  const warehouses = useItemWarehouses()
  // Needed only for the hourly rate behind the form's estimate, looked up by the bill's
  // `work_center_id`.
  const { rows: centres } = useKeptTable(workCentres)
  const { figures: active } = useFigures('boms_page', LATEST_BOM)
  const { version, take } = useRereadLists()
  const [dialog, setDialog] = useState<Dialog>()
  const text = (key: Parameters<typeof manufacturingText>[1]) => manufacturingText(lang, key)
  const close = () => setDialog(undefined)

  // Runs a step and shows the success message only if an answer came back; null passes through
  // silently. The answer is returned so that the caller can act on it, and no dialog is closed
  // here.
  async function tell<Answer>(step: Promise<Answer | null>, done: string): Promise<Answer | null> {
    const answer = await take(step)
    if (answer) showToast(`✅ ${done}`, 'success')
    return answer
  }
  // Called without `counted` from the row, and with the user's answer from the question window.
  async function start(order: MfgOrder, counted?: boolean) {
    const started = await take(startProduction(order, counted))
    // Has to come first, since a question is not a started order and has no `short` to read.
    if (isAskedAgain(started)) return setDialog({ shows: 'counted', order, found: started })
    // Without an answer the open window stays, so a question can be answered again.
    if (!started) return
    // Replaces the question window, if there was one, with the shortages, and skips the success
    // message.
    if (started.short.length > 0) return setDialog({ shows: 'short', short: started.short })
    // Needed when the start came from the question window, which would otherwise stay open over a
    // started order.
    close()
    showToast(`✅ ${text('started')}`, 'success')
  }

  // Undefined both while the bills are loading and when none is in force. The notice below
  // therefore also checks `active`, so that it doesn't appear during loading.
  const latest = active?.rows[0]
  // An action shows only if the user may edit and `PRODUCTION_ORDER_FLOW` lets the order's status
  // move to the one the action leads to. Changing the flow thus changes the buttons too.
  const actions: CrudRowAction<MfgOrder>[] = [
    {
      key: 'start',
      label: text('start'),
      asks: text('start_confirm'),
      // Passes the order alone, leaving `counted` undefined, which is what makes `startProduction`
      // look for counted materials first.
      onClick: order => start(order),
      show: ({ status }) => canEdit && canMove(PRODUCTION_ORDER_FLOW, status, 'in_progress'),
    },
    {
      key: 'finish',
      label: text('complete'),
      show: ({ status }) => canEdit && canMove(PRODUCTION_ORDER_FLOW, status, 'completed'),
      // Only opens the form; the order is finished from there, once the amounts are known.
      onClick: order => setDialog({ shows: 'finish', order }),
    },
    {
      key: 'cancel',
      label: text('cancel_order'),
      more: true,
      asks: true,
      show: ({ status }) => canEdit && canMove(PRODUCTION_ORDER_FLOW, status, 'cancelled'),
      onClick: order => tell(cancelProduction(order), text('cancelled_ok')),
    },
  ]

  // A new order needs both the right to edit and a bill in force, because the form can't begin
  // without one. Deleting is offered for drafts only. When an order is finished, the message
  // depends on the good pieces: with 0 good it says `ended` instead of `completed_ok`.
  return (
    <>
      <PagedList
        id="mo"
        title={text('orders')}
        pages={orderPages}
        version={version}
        columns={orderColumns(lang)}
        actions={actions}
        onDelete={canEdit ? order => take(deleteProductionOrder(order)) : undefined}
        canDelete={({ status }) => status === 'draft'}
        onOpen={order => setDialog({ shows: 'details', order })}
        searchHint={text('search')}
        empty={text('none')}
        onNew={canEdit && latest ? () => setDialog({ shows: 'form' }) : undefined}
        newLabel={text('new_order')}
        notices={
          active &&
          !latest && (
            <Notice tone="warn" testId="mo-no-bom">
              {text('no_active_bom')}
            </Notice>
          )
        }
        foot={text('no_stock_note')}
      />
      {dialog?.shows === 'form' && latest && (
        <Modal open wide title={text('new_order')} onClose={close}>
          <ProductionOrderForm
            latest={latest}
            warehouses={warehouses}
            hourlyRateOf={bom => centres.find(({ id }) => id === bom.work_center_id)?.hourly_rate}
            onSave={order => take(saveProductionOrder(order))}
          />
        </Modal>
      )}
      {dialog?.shows === 'finish' && (
        <Modal open title={`${text('complete')} — ${ltr(dialog.order.number)}`} onClose={close}>
          <FinishForm
            order={dialog.order}
            onFinish={(good, ...rest) =>
              tell(finishProduction(dialog.order, good, ...rest), text(good > 0 ? 'completed_ok' : 'ended'))
            }
          />
        </Modal>
      )}
      {dialog?.shows === 'counted' && (
        <Modal open title={`${text('start')} — ${ltr(dialog.order.number)}`} onClose={close}>
          <CountedQuestion
            id="mo"
            found={dialog.found}
            question={text('used_ask')}
            yes={text('used_before')}
            no={text('used_now')}
            onAnswer={counted => start(dialog.order, counted)}
          />
        </Modal>
      )}
      {dialog?.shows === 'short' && (
        <Modal open wide title={text('shortage')} onClose={close} testId="mo-shortage">
          <ShortageList short={dialog.short} />
        </Modal>
      )}
      {dialog?.shows === 'details' && (
        <Modal open wide title={`${ltr(dialog.order.number)} — ${apart(productOf(dialog.order))}`} onClose={close}>
          <ProductionDetails order={dialog.order} />
        </Modal>
      )}
    </>
  )
}

/**
 * The columns of the list. The unit cost is shown as the record holds it, not worked out here.
 */
const orderColumns = (lang: Lang): ReportColumn<MfgOrder>[] => [
  { key: 'number', label: manufacturingText(lang, 'order_no'), ltr: true, card: 'plain' },
  { key: 'product_name', label: manufacturingText(lang, 'product'), strong: true, text: productOf },
  quantityColumn('qty_planned', manufacturingText(lang, 'qty_planned')),
  {
    key: 'due_date',
    label: manufacturingText(lang, 'due'),
    text: ({ due_date }) => due_date ?? '—',
    // Marks a late order in red, judged against today at each render. The fixed direction keeps
    // the date's parts in order on a right-to-left page.
    render: order => (
      <bdi dir="ltr" className={isLate(order, todayISO()) ? 'font-semibold text-rose-700' : ''}>
        {order.due_date ?? '—'}
      </bdi>
    ),
  },
  statusColumn(PRODUCTION_ORDER_FLOW, lang),
  { key: 'unit_cost', label: manufacturingText(lang, 'unit_cost'), type: 'money', card: 'figure' },
]
