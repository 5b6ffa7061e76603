import type { SalesDelivery } from '../../foundation/backend/schema'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { TotalsBox } from '../../foundation/tax/TotalsBox'
import { riyadhDate } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { formatInt } from '../../foundation/text/numbers'
import { SoldLines } from '../SoldLines'
import type { ListedOrder } from './jsonColumns'
import { orderText } from './texts'

interface OrderDetailsProps {
  order: ListedOrder
  onTakeBack: (delivery: SalesDelivery) => Promise<boolean>
}

/** What was ordered, and what of it was handed over when. */
export function OrderDetails({ order, onTakeBack }: OrderDetailsProps) {
  const { lang } = useLanguage()
  const { customer_name, lines, deliveries, subtotal, vat_total, total } = order
  const last = deliveries.findLast(({ taken_back_at }) => !taken_back_at)
  const described = new Map(lines.map(({ id, description }) => [id, description]))
  return (
    <div className="grid gap-4 text-sm">
      <SoldLines customer={customer_name} lines={lines.map(line => ({ ...line, price: line.unit_price }))} />
      <TotalsBox
        id="so-details"
        amounts={[
          ['qt_subtotal', subtotal],
          ['vat_total', vat_total],
          ['total', total],
        ]}
        currency="SAR"
      />
      {deliveries.length > 0 && (
        <section>
          <h3 className="mb-2 font-semibold text-slate-900">{orderText(lang, 'deliveries')}</h3>
          <ul className="divide-y divide-slate-100 border-slate-200 border-y">
            {deliveries.map(delivery => {
              const { id, number, created_at, delivered_by, lines: handed, taken_back_at } = delivery
              return (
                <li key={id} data-testid="so-delivery" className="grid gap-1 py-2">
                  <span className="flex flex-wrap gap-x-3 text-slate-600">
                    <bdi dir="ltr" className="font-medium text-slate-900">
                      {number}
                    </bdi>
                    <bdi dir="ltr">{riyadhDate(created_at)}</bdi>
                    {delivered_by && <bdi>{shownPerson(delivered_by, lang)}</bdi>}
                    {taken_back_at && <strong className="font-medium">{orderText(lang, 'taken_back')}</strong>}
                  </span>
                  {handed.map(line => (
                    <span key={line.id} className={`flex gap-4 ${taken_back_at ? 'text-slate-500 line-through' : ''}`}>
                      <span className="min-w-0 grow break-words">
                        <bdi>{described.get(line.id)}</bdi>
                      </span>
                      {formatInt(line.qty)}
                    </span>
                  ))}
                  {delivery === last && (
                    <RowConfirmButton
                      testId="so-delivery-back"
                      label={orderText(lang, 'take_back')}
                      onConfirm={() => onTakeBack(delivery)}
                    />
                  )}
                </li>
              )
            })}
          </ul>
        </section>
      )}
    </div>
  )
}
