import { useCallback, useEffect, useReducer, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import type { SalesReturn } from '../../foundation/backend/schema'
import { useAskedAgain } from '../../foundation/backend/useAskedAgain'
import { readLocalJson, writeLocalJson } from '../../foundation/remember'
import { lackedHere } from './lackedHere'

const ASKED_EVERY_MS = 5_000

/** A return whose customer waits at the till. */
export interface AwaitedReturn {
  id: string
  /** The number on the customer's receipt. */
  invoice: string | null
  status: SalesReturn['status']
  /** The number of its credit note. From here on null until there is one. */
  note: string | null
  /** What the till gives back, and what its drawer lacked of the cash. */
  cash: number | null
  card: number | null
  lacks: number | null
  /** What the note of an online order comes to. What its buyer paid, and gets back, only the store knows. */
  online: number | null
}

type Seen = Record<string, SalesReturn['status']>

const isOpen = (status: SalesReturn['status']) => status === 'requested' || status === 'approved'
const seenKey = (tenant: string) => `navo_pos_returns_${tenant || 'x'}`
/** As what the cashier knows each return that this device waits for, also after the page was closed. */
const readSeen = (tenant: string) => readLocalJson<Seen>(seenKey(tenant), {})

/** Whether customers wait for returns that this device knows of. */
export const awaitsReturns = (tenant: string): boolean => Object.values(readSeen(tenant)).some(isOpen)

interface AwaitedReturns {
  /** What the cashier hasn't put away. */
  news: AwaitedReturn[]
  putAway: (known: AwaitedReturn) => void
}

/**
 * What became of the returns that were asked for at the register of a shift. The server is asked again as long as one of them
 * is neither completed nor refused, or somebody is `filing` another.
 */
export function useAwaitedReturns(tenant: string, shiftId: string, filing = false): AwaitedReturns {
  const [returns, setReturns] = useState<AwaitedReturn[]>([])
  const [isOver, setOver] = useState(false)
  const [, refresh] = useReducer((reads: number) => reads + 1, 0)

  const ask = useCallback(async () => {
    if (!navigator.onLine) return
    const before = readSeen(tenant)
    const waited = Object.keys(before).filter(id => isOpen(before[id]))
    const { data, error } = await supabase.rpc('pos_awaited_returns', { p_shift_id: shiftId, p_waited: waited })
    setOver(data ? !data.some(({ status }) => isOpen(status)) : isNotEnabled(error))
    if (!data) return
    const lacked = await lackedHere(tenant, shiftId)
    const seen = readSeen(tenant)
    writeLocalJson(seenKey(tenant), Object.fromEntries(data.map(({ id }) => [id, seen[id] ?? 'requested'])))
    setReturns(data.map(one => ({ ...one, lacks: lacked.get(one.id) ?? one.lacks })))
  }, [tenant, shiftId])
  useAskedAgain(filing || !isOver ? ask : null, ASKED_EVERY_MS)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the last one may have been filed a moment ago
  useEffect(() => setOver(false), [filing, shiftId])

  const seen = readSeen(tenant)
  return {
    news: returns.filter(({ id, status }) => status !== 'requested' && status !== seen[id]),
    putAway({ id, status }) {
      writeLocalJson(seenKey(tenant), { ...readSeen(tenant), [id]: status })
      refresh()
    },
  }
}
