import type { EcomOrderFin } from '../../foundation/backend/schema'
import { Badge } from '../../foundation/kit/Badge'
import { Facts } from '../../foundation/kit/Facts'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { StatusBadge } from '../../foundation/records/statuses'
import { fromHalalas, toHalalas } from '../../foundation/tax/invoiceMaths'
import { useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { ECOM_PAYMENT_METHODS, FULFILMENT_NEXT_STEPS, PAY_STATUSES } from '../statuses'
import { useOrderText } from './texts'

type AmountName = 'net' | 'vat' | 'total' | 'paid' | 'refunded'

/** What an order comes to, below its lines. */
export function Amounts({ id, of }: { id: string; of: (readonly [name: AmountName, amount: number])[] }) {
  const text = useOrderText()
  return (
    <dl data-testid={id} className="flex flex-wrap gap-x-6 gap-y-2 rounded-lg bg-slate-50 px-3 py-2.5 text-sm">
      {of.map(([name, amount]) => (
        <div key={name} className={name === 'total' ? 'font-semibold text-slate-900' : 'text-slate-700'}>
          <dt className="text-xs">{text(name)}</dt>
          <dd data-testid={`${id}-${name}`}>{SAR(amount)}</dd>
        </div>
      ))}
    </dl>
  )
}

/** The money of an accepted order, with the lines that its invoice has. */
export function OrderMoney({ money }: { money: EcomOrderFin }) {
  const { lang } = useLanguage()
  const text = useOrderText()
  const { net, vat, total, paid_amount: paid, refunded_amount: refunded, payment_method: method } = money
  const columns: ReportColumn<EcomOrderFin['items'][number]>[] = [
    {
      key: 'description',
      label: text('item'),
      strong: true,
      text: ({ description, item_code }) => [apart(description), item_code].filter(Boolean).join(' · '),
    },
    quantityColumn('qty', text('qty')),
    {
      key: 'net',
      label: text('net'),
      type: 'money',
      value: ({ qty, unit_price }) => fromHalalas(toHalalas(qty * unit_price)),
    },
  ]
  return (
    <>
      <DataTable noSort cols={columns} rows={money.items} />
      <Amounts
        id="eco-money"
        of={[
          ...([
            ['net', net],
            ['vat', vat],
            ['total', total],
            ['paid', paid],
          ] as const),
          ...(refunded > 0 ? ([['refunded', refunded]] as const) : []),
        ]}
      />
      <Facts
        rows={[
          [
            text('money_status'),
            <span key="status" data-testid="eco-states" className="inline-flex flex-wrap gap-1">
              <StatusBadge of={PAY_STATUSES} status={money.pay_status} />
              <StatusBadge of={FULFILMENT_NEXT_STEPS} status={money.fulfil_status} />
              {method && <Badge tone="none" text={ECOM_PAYMENT_METHODS[method][lang]} />}
            </span>,
          ],
          [text('invoice'), money.invoice_number && ltr(money.invoice_number)],
        ]}
      />
    </>
  )
}
