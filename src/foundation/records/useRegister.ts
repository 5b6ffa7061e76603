import { useMemo } from 'react'
import { supabase } from '../backend/client'
import type { Tables } from '../backend/schema'
import { useSharedTable } from '../backend/sharedTables'
import { readyTenant, tenantContext } from '../backend/tenantContext'
import { useHasMany } from '../backend/useHasMany'
import { lastTyped } from '../forms/lastTyped'
import { tellFailure } from '../forms/saveMessages'
import { nameSuggestions } from '../forms/suggestNames'
import { useStore } from '../store'
import { findNamed } from '../text/names'
import type { People, PeopleFinder } from './peopleFinder'

/** So many are read at once, and found without asking again. */
const FEW_PEOPLE = 1000

const FINDERS = { customers: 'find_customers', suppliers: 'find_suppliers' } as const
type Register = keyof typeof FINDERS

/** The customers or suppliers that forms choose from: all where they are few, else those that the server finds. */
export function useRegister<Name extends Register>(register: Name, wanted = true): People<Tables[Name]> {
  const company = useStore(tenantContext, () => readyTenant())
  const many = useHasMany(register, FEW_PEOPLE + 1, wanted)
  const { rows } = useSharedTable(register, wanted && many === false)
  // Whoever was found in one company is nobody in another.
  const finder = useMemo(() => (many && company ? peopleOnServer(register) : null), [many, company, register])
  return finder ?? rows
}

/** Finds people by asking for them, and knows those that were found. */
export function peopleOnServer<Name extends Register>(register: Name): PeopleFinder<Tables[Name]> {
  type Row = Tables[Name]
  let known: Row[] = []

  async function read(text: string): Promise<Row[]> {
    const { data, error } = await supabase.rpc(FINDERS[register], { p_text: text })
    if (error) tellFailure(error)
    const found = (data ?? []) as Row[]
    known = [...found, ...known.filter(({ id }) => !found.some(row => row.id === id))]
    return found
  }

  const search = lastTyped(read)
  return {
    byId: id => known.find(row => row.id === id),
    named: name => findNamed(known, name),
    search,
    suggest: async text => nameSuggestions(await search(text)),
    learn: read,
  }
}
