import type { Customer } from '../foundation/backend/schema'
import type { Find } from '../foundation/kit/FindInput'
import { apart, ltr } from '../foundation/text/ltr'
import { searchCustomers } from './customerMatching'

const FEW = 8

const labelOf = ({ name, company_name, code }: Pick<Customer, 'name' | 'company_name' | 'code'>): string =>
  `${apart(name)}${company_name ? ` — ${apart(company_name)}` : ''}${code ? ` (${ltr(code)})` : ''}`

interface CustomerSearch {
  find: Find
  /** What a customer is known by, by the id. */
  nameOf: (id: string) => string | undefined
}

/** How a field chooses one of very many customers: by name, company, code, phone or VAT number. */
export const customerSearch = (customers: readonly Customer[]): CustomerSearch => ({
  find: async text =>
    searchCustomers(customers, text)
      .slice(0, FEW)
      .map(customer => ({ value: customer.id, label: labelOf(customer) })),
  nameOf(id) {
    const known = customers.find(customer => customer.id === id)
    return known && labelOf(known)
  },
})
