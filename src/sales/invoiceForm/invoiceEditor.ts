import type { RefObject } from 'react'
import { flushSync } from 'react-dom'
import type { Customer, PriceList } from '../../foundation/backend/schema'
import { suggestNames } from '../../foundation/forms/suggestNames'
import type { Store } from '../../foundation/store'
import { documentPrice } from '../../foundation/tax/documentPrice'
import { newInvoiceLine } from '../../foundation/tax/invoiceMaths'
import { lineEditor } from '../../inventory/documentLines/lineEditor'
import type { Items } from '../../inventory/itemSearch'
import { type InvoiceDraft, nameCustomer, priceFor } from './draft'

interface Catalogue {
  inventory: Items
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
    priceOf: (item, { customer_name, fx }) => documentPrice(priceFor(customer_name, item, customers, priceLists), fx),
    namesSerials: true,
  })
  return {
    ...lines,
    suggestCustomers: suggestNames(customers),

    enterCustomer(name: string, chosen: boolean) {
      flushSync(() => lines.changeTerms(nameCustomer(draft.get(), name, customers)))
      // A known customer brings the other fields along.
      if (chosen) lines.goToNewLine()
    },
  }
}
