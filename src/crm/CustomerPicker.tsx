import { type ComponentProps, useCallback } from 'react'
import type { Customer } from '../foundation/backend/schema'
import { FindInput } from '../foundation/kit/FindInput'
import { apart, ltr } from '../foundation/text/ltr'
import { searchCustomers } from './customerMatching'

type Named = Pick<Customer, 'name' | 'company_name' | 'code'>

interface CustomerPickerProps extends Omit<ComponentProps<typeof FindInput>, 'value' | 'nameOf' | 'find' | 'onFound'> {
  customers: readonly Customer[]
  /** The id of the chosen one; empty while there is none. */
  value: string
  onChoose: (id: string) => void
  'data-testid'?: string
}

const FEW = 8

const labelOf = ({ name, company_name, code }: Named): string =>
  `${apart(name)}${company_name ? ` — ${apart(company_name)}` : ''}${code ? ` (${ltr(code)})` : ''}`

/** Chooses one of very many customers, by name, company, code, phone or VAT number. */
export function CustomerPicker({ customers, value, onChoose, ...attributes }: CustomerPickerProps) {
  const find = useCallback(
    async (text: string) =>
      searchCustomers(customers, text)
        .slice(0, FEW)
        .map(customer => ({ value: customer.id, label: labelOf(customer) })),
    [customers],
  )
  const nameOf = (id: string) => {
    const known = customers.find(customer => customer.id === id)
    return known ? labelOf(known) : '…'
  }
  return <FindInput {...attributes} value={value} nameOf={nameOf} find={find} onFound={onChoose} />
}
