import type { RefObject } from 'react'
import { flushSync } from 'react-dom'
import type { Customer, InventoryItem, PriceList } from '../../foundation/backend/schema'
import { suggestNames } from '../../foundation/kit/suggestNames'
import type { Store } from '../../foundation/store'
import { newInvoiceLine } from '../../foundation/tax/invoiceMaths'
import { lineEditor } from '../../inventory/documentLines/lineEditor'
import { type InvoiceDraft, nameCustomer, priceFor } from './draft'

interface Catalogue {
  inventory: InventoryItem[]
  customers: Customer[]
  priceLists: PriceList[]
}

export type InvoiceEditor = ReturnType<typeof invoiceEditor>

/** What typing, choosing and scanning do to an invoice. */
export function invoiceEditor(
  form: RefObject<HTMLFormElement | null>,
  draft: Store<InvoiceDraft>,
  { inventory, customers, priceLists }: Catalogue,
) {
  const lines = lineEditor(form, draft, {
    inventory,
    newLine: newInvoiceLine,
    priceOf: item => priceFor(draft.get().customer_name, item, customers, priceLists),
    namesSerials: true,
  })
  return {
    ...lines,
    suggestCustomers: suggestNames(customers),

    enterCustomer(name: string, chosen: boolean) {
      flushSync(() => draft.set(nameCustomer(draft.get(), name, customers)))
      // A known customer brings the other fields along.
      if (chosen) lines.goToNewLine()
    },
  }
}
