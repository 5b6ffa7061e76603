import { Plus, X } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Customer, InventoryItem, PriceList, SalesOrder } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/kit/AmountInput'
import { FieldLabel } from '../../foundation/kit/FieldLabel'
import { Form } from '../../foundation/kit/Form'
import { defaultUnits, OrgUnitFields, type OrgUnits } from '../../foundation/kit/OrgUnitFields'
import { SuggestInput } from '../../foundation/kit/SuggestInput'
import { suggestNames } from '../../foundation/kit/suggestNames'
import { iconBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { TotalsBox } from '../../foundation/tax/TotalsBox'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { itemSearch } from '../../inventory/itemSearch'
import { priceFor } from '../invoiceForm/draft'
import type { NewOrder } from './salesOrderSteps'
import { type DraftLine, newOrderLine, repriced, salesOrderTotals, validateSalesOrder } from './salesOrders'
import { orderText } from './texts'

export interface SalesOrderFormProps {
  org: OrgUnits | null
  customers: Customer[]
  items: InventoryItem[]
  priceLists: PriceList[]
  /** The order as it was saved; null when it wasn't. */
  onSave: (order: NewOrder) => Promise<SalesOrder | null>
}

/** Writes what a customer orders, at the customer's own prices. */
export function SalesOrderForm({ org, customers, items, priceLists, onSave }: SalesOrderFormProps) {
  const { lang } = useLanguage()
  // The id stays from one attempt to save to the next.
  const [draft, setDraft] = useState(() => ({ id: uid(), customer_name: '', ...defaultUnits(org) }))
  const [lines, setLines] = useState(() => [newOrderLine()])

  const { subtotal, vat_total, total } = salesOrderTotals(lines)
  const suggestCustomers = useMemo(() => suggestNames(customers), [customers])
  const stock = itemSearch(items)
  const priceOf = (customer: string) => (item: InventoryItem) => priceFor(customer, item, customers, priceLists)

  const change = (changes: Partial<typeof draft>) => setDraft(current => ({ ...current, ...changes }))
  const changeLine = (line: DraftLine, changes: Partial<DraftLine>) =>
    setLines(current => current.map(one => (one.id === line.id ? { ...one, ...changes } : one)))

  function nameCustomer(customer_name: string) {
    change({ customer_name })
    setLines(current => repriced(current, priceOf(draft.customer_name), priceOf(customer_name)))
  }

  function describe(line: DraftLine, text: string, chosen: boolean) {
    const item = chosen ? stock.byCode(text) : undefined
    changeLine(
      line,
      item
        ? { item, description: item.name, unit_price: priceOf(draft.customer_name)(item) }
        : { item, description: text },
    )
  }

  return (
    <Form
      id="so"
      recordName={saved => (saved as SalesOrder).number}
      check={() => (validateSalesOrder(lines) ? null : orderText(lang, 'need'))}
      onSave={() =>
        onSave({
          ...draft,
          branch_id: draft.branch_id || null,
          warehouse_id: draft.warehouse_id || null,
          lines: validateSalesOrder(lines) ?? [],
        })
      }
    >
      <FieldLabel label={orderText(lang, 'customer')}>
        <SuggestInput
          required
          data-testid="so-customer"
          value={draft.customer_name}
          suggest={suggestCustomers}
          onText={nameCustomer}
        />
      </FieldLabel>
      {org && <OrgUnitFields id="so" org={org} chosen={draft} onChange={change} />}

      <div aria-hidden className="mb-1.5 flex gap-2 font-medium text-slate-600 text-sm max-sm:hidden">
        <span className="min-w-0 grow">{orderText(lang, 'item')}</span>
        <span className="w-24 shrink-0">{orderText(lang, 'qty')}</span>
        <span className="w-32 shrink-0">{orderText(lang, 'price')}</span>
        <span className="w-8 shrink-0 pointer-coarse:w-10" />
      </div>
      <div className="grid justify-items-start gap-2">
        {lines.map(line => (
          <div key={line.id} className="flex w-full flex-wrap items-center gap-2 sm:flex-nowrap">
            <div className="min-w-0 grow max-sm:basis-full">
              <SuggestInput
                data-testid="so-line-desc"
                aria-label={orderText(lang, 'item')}
                placeholder={orderText(lang, 'item')}
                value={line.description}
                suggest={stock.suggest}
                onText={(text, chosen) => describe(line, text, chosen)}
              />
            </div>
            <div className="w-24 shrink-0 max-sm:flex-1">
              <AmountInput
                data-testid="so-line-qty"
                aria-label={orderText(lang, 'qty')}
                value={line.qty}
                onText={qty => changeLine(line, { qty })}
              />
            </div>
            <div className="w-32 shrink-0 max-sm:flex-1">
              <AmountInput
                data-testid="so-line-price"
                aria-label={orderText(lang, 'price')}
                value={line.unit_price}
                onText={unit_price => changeLine(line, { unit_price })}
              />
            </div>
            <button
              type="button"
              aria-label={orderText(lang, 'remove_line')}
              disabled={lines.length === 1}
              onClick={() => setLines(lines.filter(other => other !== line))}
              className={iconBtnCls}
            >
              <X aria-hidden className="size-4" />
            </button>
          </div>
        ))}
        <button
          type="button"
          data-testid="so-add-line"
          onClick={() => setLines([...lines, newOrderLine()])}
          className={secondaryBtnCls}
        >
          <Plus aria-hidden className="size-4" />
          {orderText(lang, 'add_line')}
        </button>
      </div>
      <div className="mt-5 sm:ms-auto sm:w-1/2">
        <TotalsBox
          id="so"
          amounts={[
            ['qt_subtotal', subtotal],
            ['vat_total', vat_total],
            ['total', total],
          ]}
          currency="SAR"
        />
      </div>
    </Form>
  )
}
