import { Plus } from 'lucide-react'
import { type ComponentProps, useEffect, useState } from 'react'
import { approvalScope, branchScope } from '../../foundation/access/scopes'
import type { ApprovalLimit, PurchaseOrder, Supplier } from '../../foundation/backend/schema'
import { type AskedAgain, isAskedAgain } from '../../foundation/forms/ConfirmButton'
import { Form } from '../../foundation/forms/Form'
import { useNewForm } from '../../foundation/forms/useNewForm'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { EmptyCard } from '../../foundation/kit/notices/EmptyState'
import { showToast, tellMarkedSent, tellSaved } from '../../foundation/kit/notices/toasts'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { cardCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { Pager } from '../../foundation/lists/pages/Pager'
import type { People } from '../../foundation/records/peopleFinder'
import { useStore } from '../../foundation/store'
import { functionalAmountOf } from '../../foundation/tax/currency'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { num, SAR } from '../../foundation/text/numbers'
import { CountedQuestion } from '../CountedQuestion'
import type { Items } from '../itemSearch'
import type { UnbilledOrder } from '../jsonColumns'
import { checkApprovalLimit } from './approvalLimits'
import { PurchaseBillForm } from './PurchaseBillForm'
import { PurchaseOrderCard } from './PurchaseOrderCard'
import { PurchaseOrderForm } from './PurchaseOrderForm'
import { PurchaseOrderView } from './PurchaseOrderView'
import { type BillStart, billOfOrder } from './purchaseDraft'
import type { PoStatus } from './purchaseRules'
import type { AddPurchase, NewOrder } from './purchaseSteps'
import { purchasingText } from './texts'

interface PurchaseOrderBoardProps {
  /** A page of them, the newest first. */
  purchaseOrders: PurchaseOrder[]
  pager?: Omit<ComponentProps<typeof Pager>, 'id'>
  loading?: boolean
  /** Given when the orders could not be read. */
  onRetry?: () => void
  /** Gets the numbers of the orders shown that were sent to their suppliers. */
  onSentShown?: (numbers: string[]) => void
  /** What is left to bill of those, by number; null while that isn't known. */
  unbilled: Record<string, UnbilledOrder> | null
  /** Up to which amount each department approves. */
  approvalLimits: ApprovalLimit[]
  /** These answer null or false when nothing was done, which the user was told. */
  saveOrder: (order: NewOrder) => Promise<PurchaseOrder | null>
  cancelOrder: (order: PurchaseOrder) => Promise<boolean>
  advanceOrder: (order: PurchaseOrder, counted?: boolean) => Promise<PurchaseOrder | AskedAgain | null>
  addPurchase: AddPurchase
  suppliers: People<Supplier>
  inventory: Items
  /** The order that the user came for. */
  opened?: PurchaseOrder
  hideTitle?: boolean
}

/** A bill can come before the goods. */
const SENT: PoStatus[] = ['dispatched', 'received']

/** What was ordered, and how far each order is. */
export function PurchaseOrderBoard(props: PurchaseOrderBoardProps) {
  const { purchaseOrders: shown, pager, loading = false, onRetry, unbilled, onSentShown, suppliers, inventory } = props
  const { t, lang } = useLanguage()
  const scope = useStore(approvalScope, current => current)
  const mayApprove = scope.unlimited || scope.depts.length > 0
  /** The order that is being written: a draft, or a new one. */
  const [writing, setWriting] = useState<PurchaseOrder | 'new'>()
  const [cancelling, setCancelling] = useState<PurchaseOrder>()
  const [billing, setBilling] = useState<BillStart>()
  /** Whoever receives it says whether its goods were counted already. */
  const [receiving, setReceiving] = useState<AskedAgain & { po: PurchaseOrder }>()
  /** Its bill follows as soon as it is known what is left to bill. */
  const [arrived, setArrived] = useState<PurchaseOrder>()
  const [viewed, setViewed] = useState<PurchaseOrder>()
  useEffect(() => setViewed(props.opened), [props.opened])
  useNewForm(() => setWriting('new'))

  const sent = shown.flatMap(({ status, number }) => (SENT.includes(status) ? [number] : [])).join('\n')
  useEffect(() => onSentShown?.(sent.split('\n').filter(Boolean)), [sent, onSentShown])

  async function advance(po: PurchaseOrder, counted?: boolean) {
    if (po.status === 'awaiting_approval') {
      const amount = functionalAmountOf(po) + num(po.freight_cost)
      const { ok, limit, over } = checkApprovalLimit(amount, scope, props.approvalLimits)
      if (!ok) return showToast(fillTemplate(t('po_over_limit'), { limit: SAR(limit), over: SAR(over) }))
    }
    const moved = await props.advanceOrder(po, counted)
    if (isAskedAgain(moved)) return setReceiving({ ...moved, po })
    setReceiving(undefined)
    if (!moved) return
    if (moved.status === 'awaiting_approval') return tellMarkedSent(moved.number)
    if (moved.status !== 'received') return tellSaved(moved.number)
    // Whoever is kept to a branch would look for them in its warehouse.
    const told = branchScope.get().ids.length > 0 ? 'received_there' : 'received'
    showToast(fillTemplate(purchasingText(lang, told), { number: ltr(moved.number) }), 'success')
    setArrived(moved)
  }
  async function callOff(po: PurchaseOrder) {
    const done = await props.cancelOrder(po)
    if (done) tellSaved(po.number)
    return done
  }
  function bill(po: PurchaseOrder) {
    const left = unbilled?.[po.number]
    if (left) setBilling(billOfOrder(po, left))
  }
  if (arrived && unbilled) {
    setArrived(undefined)
    bill(arrived)
  }

  const newOrder = (testId: string, look: string) => (
    <button type="button" data-testid={testId} onClick={() => setWriting('new')} className={look}>
      <Plus aria-hidden className="size-4" />
      {t('new_po')}
    </button>
  )
  const draft = writing === 'new' ? undefined : writing

  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeading title={props.hideTitle ? undefined : t('po_title')} actions={newOrder('po-new', primaryBtnCls)} />

      {shown.length > 0 ? (
        <ul data-testid="po-list" className={`${cardCls} @container divide-y divide-slate-100 overflow-hidden`}>
          {shown.map(po => (
            <PurchaseOrderCard
              key={po.id}
              po={po}
              mayApprove={mayApprove}
              onAdvance={() => advance(po)}
              onOpen={() => setViewed(po)}
              onEdit={() => setWriting(po)}
              onCancel={() => setCancelling(po)}
              onBill={SENT.includes(po.status) && unbilled?.[po.number] ? () => bill(po) : undefined}
            />
          ))}
        </ul>
      ) : loading ? (
        <ScreenLoading />
      ) : onRetry ? (
        <NotLoaded id="po" onRetry={onRetry} />
      ) : (
        <EmptyCard
          text={t('po_list_empty')}
          hint={purchasingText(lang, 'first_order')}
          action={newOrder('po-first', secondaryBtnCls)}
        />
      )}
      {pager && pager.pages > 1 && <Pager id="po" {...pager} />}

      <Modal
        open={!!writing}
        size="drawer"
        title={draft ? `${t('edit')} ${ltr(draft.number)}` : t('new_po')}
        onClose={() => setWriting(undefined)}
      >
        <PurchaseOrderForm
          onSave={props.saveOrder}
          onClose={() => setWriting(undefined)}
          initial={draft}
          suppliers={suppliers}
          inventory={inventory}
        />
      </Modal>
      <Modal open={!!billing} size="drawer" title={t('new_purchase')} onClose={() => setBilling(undefined)}>
        <PurchaseBillForm
          onSave={props.addPurchase}
          onClose={() => setBilling(undefined)}
          initial={billing}
          suppliers={suppliers}
          inventory={inventory}
        />
      </Modal>
      <Modal open={!!cancelling} title={purchasingText(lang, 'cancel_order')} onClose={() => setCancelling(undefined)}>
        <Form
          id="po-cancel"
          danger
          recordName={null}
          onSave={() => cancelling && props.cancelOrder(cancelling)}
          saveLabel={purchasingText(lang, 'cancel_order')}
          cancelLabel={t('close')}
        >
          <p className="text-slate-700">
            {fillTemplate(purchasingText(lang, 'cancel_order_ask'), { number: ltr(cancelling?.number ?? '') })}
          </p>
        </Form>
      </Modal>
      <Modal
        open={!!receiving}
        title={fillTemplate(purchasingText(lang, 'receive'), { number: ltr(receiving?.po.number ?? '') })}
        onClose={() => setReceiving(undefined)}
      >
        <CountedQuestion
          id="po"
          found={receiving}
          question={purchasingText(lang, 'there_ask')}
          yes={purchasingText(lang, 'were_there')}
          no={purchasingText(lang, 'came_since')}
          onAnswer={async counted => receiving && advance(receiving.po, counted)}
        />
      </Modal>
      <PurchaseOrderView
        po={viewed}
        onClose={() => setViewed(undefined)}
        onCallOff={mayApprove || viewed?.status === 'awaiting_approval' ? callOff : undefined}
      />
    </div>
  )
}
