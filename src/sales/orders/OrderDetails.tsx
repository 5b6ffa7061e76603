import { TotalsBox } from '../../foundation/tax/TotalsBox'
import { riyadhDate } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import type { ListedOrder } from './jsonColumns'
import { orderText } from './texts'

const Description = ({ text }: { text?: string }) => (
  <span className="min-w-0 grow break-words">
    <bdi>{text}</bdi>
  </span>
)

/** What was ordered, and what of it was handed over when. */
export function OrderDetails({ order }: { order: ListedOrder }) {
  const { lang } = useLanguage()
  const { customer_name, lines, deliveries, subtotal, vat_total, total } = order
  const described = new Map(lines.map(({ id, description }) => [id, description]))
  return (
    <div className="grid gap-4 text-sm">
      <p className="font-semibold text-slate-900">
        <bdi>{customer_name}</bdi>
      </p>
      <ul className="divide-y divide-slate-100 border-slate-200 border-y">
        {lines.map(({ id, description, qty, unit_price }) => (
          <li key={id} className="flex items-baseline gap-4 py-2">
            <Description text={description} />
            <bdi dir="ltr" className="shrink-0 text-slate-600">
              {formatInt(qty)} × {SAR(unit_price)}
            </bdi>
          </li>
        ))}
      </ul>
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
            {deliveries.map(({ id, number, created_at, delivered_by, lines: handed }) => (
              <li key={id} data-testid="so-delivery" className="grid gap-1 py-2">
                <span className="flex flex-wrap gap-x-3 text-slate-600">
                  <bdi dir="ltr" className="font-medium text-slate-900">
                    {number}
                  </bdi>
                  <bdi dir="ltr">{riyadhDate(created_at)}</bdi>
                  {delivered_by && <bdi>{delivered_by}</bdi>}
                </span>
                {handed.map(line => (
                  <span key={line.id} className="flex gap-4">
                    <Description text={described.get(line.id)} />
                    {formatInt(line.qty)}
                  </span>
                ))}
              </li>
            ))}
          </ul>
        </section>
      )}
    </div>
  )
}
