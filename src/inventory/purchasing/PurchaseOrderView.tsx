import type { PurchaseOrder } from '../../foundation/backend/schema'
import { ConfirmButton } from '../../foundation/forms/ConfirmButton'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { dangerBtnCls, secondaryBtnCls, stackedTableCls, tableCls } from '../../foundation/kit/theme'
import { TableBox } from '../../foundation/lists/table/TableBox'
import { StatusBadge } from '../../foundation/records/statuses'
import { TotalsBox } from '../../foundation/tax/TotalsBox'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, formatMoney, num, SAR } from '../../foundation/text/numbers'
import { OrderDates } from './OrderFacts'
import { PO_STATUS_LABELS, purchaseTotals } from './purchaseRules'
import { purchasingText } from './texts'

interface PurchaseOrderViewProps {
  po: PurchaseOrder | null | undefined
  onClose: () => void
  /** Gives up an order that was sent. False when nothing was done, which the user was told. */
  onCallOff?: (po: PurchaseOrder) => Promise<boolean>
}

/** One order to read, and to call off as long as its goods haven't come. */
export function PurchaseOrderView({ po, onClose, onCallOff }: PurchaseOrderViewProps) {
  const { lang } = useLanguage()
  const supplier = po?.supplier_name || purchasingText(lang, 'no_supplier')
  return (
    <Modal open={!!po} wide title={po ? `${po.number} — ${supplier}` : ''} onClose={onClose}>
      {po && <OrderSheet po={po} onClose={onClose} onCallOff={onCallOff} />}
    </Modal>
  )
}

function OrderSheet({ po, onClose, onCallOff }: PurchaseOrderViewProps & { po: PurchaseOrder }) {
  const { t, lang } = useLanguage()
  const currency = po.currency_code ?? undefined
  const totals = purchaseTotals(po.items)
  const shipping = [
    [t('carrier_name'), po.carrier_name || '-'],
    [t('tracking_number'), po.tracking_number || '-'],
    [t('freight_cost'), SAR(po.freight_cost)],
  ]
  return (
    <div data-testid="po-view" className="grid gap-5 text-sm">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <OrderDates po={po} received />
        <StatusBadge of={PO_STATUS_LABELS} status={po.status} />
      </div>
      {(po.carrier_name || po.tracking_number || num(po.freight_cost) > 0) && (
        <dl className="grid gap-x-6 gap-y-3 rounded-xl bg-slate-50 px-5 py-4 sm:grid-cols-3">
          {shipping.map(([label, value]) => (
            <div key={label} className="min-w-0">
              <dt className="text-slate-600">{label}</dt>
              <dd className="break-words font-medium text-slate-900">
                <bdi>{value}</bdi>
              </dd>
            </div>
          ))}
        </dl>
      )}
      <TableBox className="rounded-xl border border-slate-200">
        <table className={stackedTableCls.table}>
          <thead className={stackedTableCls.head}>
            <tr>
              <th className={`${tableCls.heading} text-start`}>{t('item_code')}</th>
              <th className={`${tableCls.heading} w-full text-start`}>{t('description')}</th>
              <th className={`${tableCls.heading} ${tableCls.number}`}>{t('qty')}</th>
              <th className={`${tableCls.heading} ${tableCls.number}`}>{t('cost_price')}</th>
              <th className={`${tableCls.heading} ${tableCls.number}`}>{t('line_total')}</th>
            </tr>
          </thead>
          <tbody className={tableCls.body}>
            {po.items.map(({ id, item_code, description, qty, unit_price }) => (
              <tr key={id} className={stackedTableCls.row}>
                <td data-label={t('item_code')} className={tableCls.cell}>
                  <bdi className="whitespace-nowrap">{item_code || '-'}</bdi>
                </td>
                <th scope="row" data-part="name" className={tableCls.cell}>
                  {description}
                </th>
                <td data-label={t('qty')} className={`${tableCls.cell} ${tableCls.number}`}>
                  {formatInt(qty)}
                </td>
                <td data-label={t('cost_price')} className={`${tableCls.cell} ${tableCls.number}`}>
                  {formatMoney(unit_price, currency)}
                </td>
                <td data-part="figure" className={`${tableCls.cell} ${tableCls.number}`}>
                  {formatMoney(num(qty) * num(unit_price), currency)}
                </td>
              </tr>
            ))}
          </tbody>
        </table>
      </TableBox>
      <div className="grid items-end gap-5 sm:grid-cols-2">
        <div className="flex flex-wrap items-start gap-2 max-sm:order-last">
          <button type="button" data-testid="po-view-close" onClick={onClose} className={secondaryBtnCls}>
            {t('close')}
          </button>
          {onCallOff && (po.status === 'awaiting_approval' || po.status === 'dispatched') && (
            <ConfirmButton
              testId="po-call-off"
              label={purchasingText(lang, 'call_off')}
              question={purchasingText(lang, 'call_off_ask')}
              look={secondaryBtnCls}
              sureLook={dangerBtnCls}
              onConfirm={async () => {
                const done = await onCallOff(po)
                if (done) onClose()
                return done
              }}
            />
          )}
        </div>
        <TotalsBox
          id="po-view"
          amounts={[
            ['subtotal', totals.subtotal],
            ['vat_amount', totals.vat],
            ['total_due', totals.total],
          ]}
          currency={currency ?? 'SAR'}
        />
      </div>
    </div>
  )
}
