import { useMemo, useRef, useState } from 'react'
import type { Customer, InventoryItem, PriceList, SalesOrder } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { defaultUnits, OrgUnitFields, type OrgUnits } from '../../foundation/records/OrgUnitFields'
import { PartyNameInput } from '../../foundation/records/PartyNameInput'
import { type People, peopleFinder } from '../../foundation/records/peopleFinder'
import { TotalsBox } from '../../foundation/tax/TotalsBox'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import type { Items } from '../../inventory/itemSearch'
import { priceFor } from '../invoiceForm/draft'
import { SaleLineFields } from '../SaleLineFields'
import { repriced } from '../saleLines'
import type { NewOrder } from './salesOrderSteps'
import { newOrderLine, salesOrderTotals, validateSalesOrder } from './salesOrders'
import { orderText } from './texts'

export interface SalesOrderFormProps {
  org: OrgUnits | null
  customers: People<Customer>
  items: Items
  priceLists: PriceList[]
  /** The order as it was saved; null when it wasn't. */
  onSave: (order: NewOrder) => Promise<SalesOrder | null>
}

/** Writes what a customer orders, at the customer's own prices. */
export function SalesOrderForm({ org, customers, items, priceLists, onSave }: SalesOrderFormProps) {
  const { lang } = useLanguage()
  // The id stays from one attempt to save to the next.
  const [draft, setDraft] = useState(() => ({ id: uid(), customer_id: '', customer_name: '', ...defaultUnits(org) }))
  const [lines, setLines] = useState(() => [newOrderLine()])

  const { subtotal, vat_total, total } = salesOrderTotals(lines)
  const buyers = useMemo(() => peopleFinder(customers), [customers])
  const named = useRef('')
  const pricesOf = (customer: string) => (item: InventoryItem) => priceFor(customer, item, buyers, priceLists)

  const change = (changes: Partial<typeof draft>) => setDraft(current => ({ ...current, ...changes }))

  function nameCustomer(customer_name: string, customer_id: string) {
    change({ customer_id, customer_name })
    const reprice = (before: string) =>
      setLines(current => repriced(current, pricesOf(before), pricesOf(customer_id || customer_name)))
    reprice(draft.customer_id || draft.customer_name)
    named.current = customer_name
    if (buyers.named(customer_name)) return
    // Until the server has told who that is, the lines have the prices of nobody in particular.
    buyers.search(customer_name).then(() => named.current === customer_name && reprice(''))
  }

  return (
    <Form
      id="so"
      recordName={saved => (saved as SalesOrder).number}
      check={() => (validateSalesOrder(lines) ? null : orderText(lang, 'need'))}
      onSave={() =>
        onSave({
          ...draft,
          customer_id: draft.customer_id || null,
          branch_id: draft.branch_id || null,
          warehouse_id: draft.warehouse_id || null,
          lines: validateSalesOrder(lines) ?? [],
        })
      }
    >
      <FieldLabel label={orderText(lang, 'customer')}>
        <PartyNameInput
          required
          data-testid="so-customer"
          people={buyers}
          value={draft.customer_name}
          onParty={nameCustomer}
        />
      </FieldLabel>
      {org && <OrgUnitFields id="so" org={org} chosen={draft} onChange={change} />}

      <SaleLineFields
        lines={lines}
        onChange={setLines}
        newLine={newOrderLine}
        items={items}
        priceOf={pricesOf(draft.customer_id || draft.customer_name)}
        label={orderText(lang, 'item')}
        testId={field => `so-line-${field}`}
        addTestId="so-add-line"
      />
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
