import { useMemo } from 'react'
import type { Employee } from '../backend/schema'
import { useSharedTable } from '../backend/sharedTables'
import type { Find } from '../forms/FindInput'
import { apart, ltr } from '../text/ltr'
import { searchCustomers } from './customerMatching'

/** Whoever a record can concern, as fields find and name them. */
export interface Person {
  id: string
  name: string
  company_name?: string | null
  code: string | null
  phone: string | null
  tax_number: string | null
  also?: string
  /** Has left: still named, but no longer found. */
  gone?: boolean
}

export type PersonKind = 'employee' | 'customer' | 'supplier'

const TABLES = { employee: 'employees', customer: 'customers', supplier: 'suppliers' } as const

const isPerson = (row: Person | Employee): row is Person => !('job_title' in row)

const asPerson = (employee: Employee): Person => ({
  id: employee.id,
  name: employee.full_name || employee.name,
  company_name: employee.job_title,
  code: employee.employee_code ?? employee.code,
  phone: employee.phone,
  tax_number: null,
  also: [employee.name, employee.name_en].join(' '),
  gone: employee.active === false,
})

/** Everybody of a kind, from the register that all screens share, unless some are given. */
export function usePeople(kind: PersonKind, given?: readonly (Person | Employee)[]): readonly Person[] {
  const { rows } = useSharedTable(TABLES[kind], !given)
  return useMemo(() => {
    const people: readonly (Person | Employee)[] = given ?? rows
    // Searches are prepared once for a list, so that it stays the same where it can.
    return people.every(isPerson) ? people : people.map(person => (isPerson(person) ? person : asPerson(person)))
  }, [given, rows])
}

const FEW = 8

const labelOf = ({ name, company_name, code }: Person): string =>
  `${apart(name)}${company_name ? ` — ${apart(company_name)}` : ''}${code ? ` (${ltr(code)})` : ''}`

interface PersonSearch {
  find: Find
  /** What somebody is known by, by the id. */
  labelOf: (id: string) => string | undefined
}

/** How a field chooses one of very many people: by name, company or position, code, phone or VAT number. */
export function personSearch(people: readonly Person[]): PersonSearch {
  const present = people.some(({ gone }) => gone) ? people.filter(({ gone }) => !gone) : people
  return {
    find: async text =>
      searchCustomers(present, text)
        .slice(0, FEW)
        .map(person => ({ value: person.id, label: labelOf(person) })),
    labelOf(id) {
      const known = people.find(person => person.id === id)
      return known && labelOf(known)
    },
  }
}
