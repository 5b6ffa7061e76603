import { useEffect } from 'react'
import { createStore, useStore } from '../store'
import { supabase } from './client'
import type { Employee } from './schema'

/** By the employees' ids; '' where somebody has none. */
const known = createStore<Record<string, string>>({})

const A_WHILE_MS = 5 * 60_000
const readAt = new Map<string, number>()

let wanted: string[] = []

/** Those who come into view together are asked for together. */
async function readWanted(): Promise<void> {
  const ids = wanted
  wanted = []
  const { data, error } = await supabase.from('employees').select('id, photo').in('id', ids)
  if (error) {
    // The next who shows them asks again; until then their letters stand there.
    for (const id of ids) readAt.delete(id)
    return
  }
  known.set(Object.fromEntries(data.map(({ id, photo }) => [id, photo ?? ''])))
}

function want(id: string): void {
  if (performance.now() - (readAt.get(id) ?? Number.NEGATIVE_INFINITY) < A_WHILE_MS) return
  readAt.set(id, performance.now())
  if (wanted.push(id) === 1) setTimeout(readWanted)
}

/** Shows a portrait that was saved here. */
export const tellPortrait = (id: string, photo: string): void => known.set({ [id]: photo })

/**
 * The portrait of an employee, which the register comes without: undefined until it is read, '' where there is none.
 * Without an employee, or as long as nobody sees them, nothing is read.
 */
export function usePortrait(
  employee: Partial<Pick<Employee, 'id'>> | null | undefined,
  inView = true,
): string | undefined {
  const id = employee?.id
  useEffect(() => {
    if (id && inView) want(id)
  }, [id, inView])
  return useStore(known, portraits => (id ? portraits[id] : undefined))
}
