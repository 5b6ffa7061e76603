import { useEffect } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { OwnerAuditLog, Procedures } from '../../foundation/backend/schema'
import type { RecordTable } from '../../foundation/backend/tableSource'
import { isOutage } from '../../foundation/forms/saveMessages'
import { publisherStore } from '../../foundation/reference/publisher'
import { createStore, useStore } from '../../foundation/store'
import { useOperatorFigures } from '../useOperatorFigures'
import { useOwnerTable } from '../useOwnerTable'

const books = createStore({ changes: 0 })

/**
 * Whoever wrote into the books says so: their figures and lists are read again, also after an error, since another console
 * may have been first. Without an answer nothing moves: he presses the same place again.
 */
export function booksChanged(error?: unknown): void {
  if (!isOutage(error)) books.set({ changes: books.get().changes + 1 })
}

/** Another one after every change, for the lists that `useServerPage` reads. */
export const useBooksVersion = (): number => useStore(books, ({ changes }) => changes)

/** What a procedure works out from the books. */
export function useBookFigures<Name extends keyof Procedures>(procedure: Name, args: Procedures[Name]['Args'] | null) {
  const answer = useOperatorFigures(procedure, args)
  const { reload } = answer
  useEffect(() => books.subscribe(reload), [reload])
  return answer
}

/** A short table of the books, all its rows. */
export function useBookTable<Name extends RecordTable>(name: Name) {
  const table = useOwnerTable(name)
  const { reload } = table
  useEffect(() => books.subscribe(reload), [reload])
  return table
}

/** The day since which the operator charges VAT; empty: always. */
export const useVatEffective = (): string =>
  useStore(publisherStore, ({ currentPublisherInfo }) => currentPublisherInfo.vat_effective)

/** Writes down what the operator did, where no procedure does. Nobody waits for it, and it stops nothing. */
export function ownerAudit(action: OwnerAuditLog['action'], target: string | null, detail?: object): void {
  supabase.from('owner_audit_log').insert({ action, target, detail }).then()
}
