import { Ban, Inbox, ListChecks, type LucideIcon, Pause, Pencil, Printer, Undo2, Wallet } from 'lucide-react'
import { type RefObject, useMemo } from 'react'
import { FittingFigure } from '../../foundation/dashboard/FittingFigure'
import { ConfirmButton } from '../../foundation/forms/ConfirmButton'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { SuggestInput } from '../../foundation/forms/SuggestInput'
import { suggestNames } from '../../foundation/forms/suggestNames'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { shownName } from '../../foundation/text/storedNames'
import type { PosAction, PosHotkeys } from '../devices/hotkeys'
import { cartItemCount, cartTotals, type PosCart } from '../offlineOutbox/cart'
import { POS_SURE, POS_TOUCH_BUTTON, PosSummaryLine } from '../pieces/tiles'
import { deskText, screenText } from './texts'

export interface DeskSideProps {
  cart: PosCart
  customers: Parameters<typeof suggestNames>[0]
  customerRef: RefObject<HTMLInputElement | null>
  keys: PosHotkeys
  heldCount: number
  /** What this cashier may do on this register. */
  canPrice: boolean
  canDrawer: boolean
  canReturn: boolean
  canClose: boolean
  busy: boolean
  onCustomer: (text: string, chosen: boolean, id?: string) => void
  onPay: () => void
  onHold: () => void
  onClear: () => void
  onPrice: () => void
  onDrawer: () => void
  onReprint: () => void
  onReturn: () => void
  onSales: () => void
  onCloseShift: () => void
  onRecall: () => void
}

/** What the cart comes to, and everything that can be done with it. */
export function DeskSide(props: DeskSideProps) {
  const { cart, customers, keys, heldCount, canPrice, canDrawer } = props
  const { lang } = useLanguage()
  const suggestCustomers = useMemo(() => suggestNames(customers), [customers])
  const isEmpty = cart.lines.length === 0
  const text = (key: Parameters<typeof deskText>[1], action?: PosAction) =>
    deskText(lang, key) + (action ? ` (${keys[action]})` : '')

  return (
    <aside
      data-testid="cashier-side"
      className="flex shrink-0 flex-col gap-2.5 max-lg:contents lg:w-95 lg:overflow-y-auto"
    >
      <DeskTotals cart={cart} />
      <FieldLabel label={text('customer', 'customer')} className="mb-0!">
        <SuggestInput
          ref={props.customerRef}
          data-testid="cashier-customer"
          value={shownName(cart.customer, lang)}
          suggest={suggestCustomers}
          onText={props.onCustomer}
          onFocus={({ target }) => target.select()}
          className={`${inputCls} min-h-11`}
        />
      </FieldLabel>
      <button
        type="button"
        data-testid="cashier-pay"
        disabled={isEmpty || props.busy}
        onClick={props.onPay}
        className={`${POS_TOUCH_BUTTON} min-h-18 bg-emerald-700 text-2xl text-white not-disabled:hover:bg-emerald-800 max-lg:not-disabled:sticky max-lg:bottom-3 max-lg:z-1 max-lg:shadow-lg`}
      >
        {text('pay', 'pay')}
        {!isEmpty && <span className="lg:hidden">{SAR(cartTotals(cart).total)}</span>}
      </button>
      <div className="grid grid-cols-2 gap-2">
        <DeskButton id="hold" icon={Pause} label={text('hold', 'hold')} disabled={isEmpty} onClick={props.onHold} />
        <DeskButton
          id="recall"
          icon={Inbox}
          label={text('recall') + (heldCount > 0 ? ` ${ltr(`(${heldCount})`)}` : '')}
          onClick={props.onRecall}
        />
        <DeskButton
          id="price"
          icon={Pencil}
          label={text('price', 'price')}
          disabled={!canPrice || isEmpty}
          title={canPrice ? undefined : text('may_not_price')}
          onClick={props.onPrice}
        />
        <DeskButton
          id="drawer"
          icon={Wallet}
          label={text('drawer', 'drawer')}
          disabled={!canDrawer}
          title={canDrawer ? undefined : text('may_not_open')}
          onClick={props.onDrawer}
        />
        <DeskButton id="reprint" icon={Printer} label={text('reprint', 'reprint')} onClick={props.onReprint} />
        {props.canReturn ? (
          <DeskButton id="returns" icon={Undo2} label={text('returns', 'returns')} onClick={props.onReturn} />
        ) : (
          <span />
        )}
        <DeskButton id="sales" icon={ListChecks} label={text('shift_sales')} onClick={props.onSales} />
        <ConfirmButton
          key={String(isEmpty)}
          testId="cashier-clear"
          icon={Ban}
          label={text('clear')}
          disabled={isEmpty}
          onConfirm={async () => props.onClear()}
          look={`${deskButtonCls} grow border-rose-200 text-rose-700 not-disabled:hover:bg-rose-50`}
          sureLook={`${POS_TOUCH_BUTTON} ${POS_SURE} grow px-2! text-sm`}
        />
      </div>
      {props.canClose && (
        <button
          type="button"
          data-testid="cashier-close-shift"
          onClick={props.onCloseShift}
          className={`${POS_TOUCH_BUTTON} mt-auto border border-slate-300 bg-white font-medium! text-slate-700 text-sm hover:bg-slate-50`}
        >
          {screenText(lang, 'close_shift')}
        </button>
      )}
    </aside>
  )
}

function DeskTotals({ cart }: { cart: PosCart }) {
  const { lang } = useLanguage()
  const { subtotal, invoiceDiscount, vat, total } = cartTotals(cart)
  return (
    <div className={`${cardCls} px-4 py-3`}>
      <PosSummaryLine label={deskText(lang, 'subtotal')} v={SAR(subtotal)} />
      {invoiceDiscount > 0 && (
        <PosSummaryLine label={deskText(lang, 'discount')} v={ltr(`− ${SAR(invoiceDiscount)}`)} />
      )}
      <PosSummaryLine label={deskText(lang, 'vat')} v={SAR(vat)} tid="cashier-vat" />
      <p className="mt-1 text-slate-600 text-sm">{deskText(lang, 'grand_total')}</p>
      <strong
        data-testid="cashier-grand"
        className="@container block text-center text-5xl text-slate-900 leading-tight"
      >
        <FittingFigure value={SAR(total)} />
      </strong>
      <p className="mt-1 flex justify-between text-slate-600 text-xs">
        {deskText(lang, 'pieces')} <span>{formatInt(cartItemCount(cart))}</span>
      </p>
    </div>
  )
}

const deskButtonCls = `${POS_TOUCH_BUTTON} px-2! border bg-white text-sm`

interface DeskButtonProps {
  id: string
  icon: LucideIcon
  label: string
  disabled?: boolean
  title?: string
  onClick: () => void
}

const DeskButton = ({ id, icon: Icon, label, disabled, title, onClick }: DeskButtonProps) => (
  <button
    type="button"
    data-testid={`cashier-${id}`}
    disabled={disabled}
    title={title}
    onClick={onClick}
    className={`${deskButtonCls} border-slate-300 text-slate-700 not-disabled:hover:bg-slate-50`}
  >
    <Icon aria-hidden className="size-4 shrink-0" />
    {label}
  </button>
)
