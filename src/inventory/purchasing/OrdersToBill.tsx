import { useNamedAccount } from '../../accounting/HeldCredit'
import type { Supplier } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { ConfirmButton } from '../../foundation/forms/ConfirmButton'
import { StepButton } from '../../foundation/forms/StepButton'
import { Notice } from '../../foundation/kit/notices/Notice'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { People } from '../../foundation/records/peopleFinder'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatMoney } from '../../foundation/text/numbers'
import { type BillStart, billOfOrder } from './purchaseDraft'
import { purchaseTotals } from './purchaseRules'
import { purchasingText } from './texts'

interface OrdersToBillProps {
  suppliers: People<Supplier>
  /** Whom the bill names. */
  id: string
  name: string
  /** Lines were typed that an order would replace. */
  replaces: boolean
  onConvert: (start: BillStart) => void
}

/** The orders of a supplier whose bill is still to come. Typed as a new one, it would bring their goods a second time. */
export function OrdersToBill({ suppliers, id, name, replaces, onConvert }: OrdersToBillProps) {
  const { lang } = useLanguage()
  const account = useNamedAccount(suppliers, id, name)
  const { figures: orders } = useFigures('orders_to_bill', account === null ? null : { p_supplier: account })
  if (!orders?.length) return null

  const label = purchasingText(lang, 'convert_order')
  const look = `${secondaryBtnCls} ${compactBtnCls}`
  return (
    <Notice tone="warn" testId="pur-orders" className="mb-4" title={purchasingText(lang, 'orders_to_bill')}>
      {purchasingText(lang, 'orders_to_bill_hint')}
      <ul className="mt-1 grid max-h-40 gap-1 overflow-y-auto">
        {orders.map(({ order, unbilled }) => {
          const convert = () => onConvert(billOfOrder(order, unbilled))
          const { total } = purchaseTotals(unbilled.items)
          return (
            <AboutRecord key={order.id}>
              <li className="flex flex-wrap items-center gap-x-4 gap-y-1">
                <bdi dir="ltr" className="font-semibold">
                  <RecordName>{order.number}</RecordName>
                </bdi>
                <span className="max-sm:hidden">{ltr(order.date)}</span>
                <span>{formatMoney(total, order.currency_code ?? undefined)}</span>
                {replaces ? (
                  <ConfirmButton
                    testId={`pur-convert-${order.id}`}
                    label={label}
                    question={purchasingText(lang, 'lines_replaced')}
                    look={look}
                    sureLook={look}
                    onConfirm={async () => convert()}
                  />
                ) : (
                  <StepButton testId={`pur-convert-${order.id}`} onStep={convert} look={look}>
                    {label}
                  </StepButton>
                )}
              </li>
            </AboutRecord>
          )
        })}
      </ul>
    </Notice>
  )
}
