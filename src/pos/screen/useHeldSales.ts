import type { PostgrestSingleResponse } from '@supabase/supabase-js'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { tableText } from '../../foundation/backend/texts'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { readLocalJson, writeLocalJson } from '../../foundation/remember'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { storedLang } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import type { HeldSale } from '../cart/HeldSalesDialog'
import type { PosCart } from '../offlineOutbox/cart'
import { isTransientError } from '../offlineOutbox/syncOutbox'
import { ONLY_TILL } from './useRegister'

export const MOST_HELD = 20
/** A customer waits no longer for the server. */
const patience = () => AbortSignal.timeout(5_000)
const SHARE_EVERY_MS = 30_000

const isUnheard = ({ error, status }: PostgrestSingleResponse<unknown>): boolean =>
  error !== null && isTransientError({ ...error, status })

const timeOf = (moment: Date | string): string => riyadhTimestamp(moment).slice(11, 16)

interface HeldSales {
  held: HeldSale[]
  park: (cart: PosCart) => void
  /** False when somebody else took it, or nobody could be asked. */
  drop: (sale: HeldSale) => Promise<boolean>
  refresh: () => void
  /** Tells the colleagues what was done without a network. */
  tellServer: () => void
}

/**
 * The sales that wait at a register for their customers, whichever cashier put them aside. Each waits on this device until
 * the server has it, and for good where there is no table for them. Without a network they come back all the same: the
 * customer stands here. The colleagues hear of it once there is one.
 */
export function useHeldSales(tenant: string, register: string, cashier: string): HeldSales {
  const heldKey = `navo_pos_held_${tenant || 'x'}_${cashier}`
  /** What was taken up here, and the server may still hold. */
  const takenKey = `navo_pos_taken_${tenant || 'x'}`
  const { exists, rows, takeRows, setRows, deleteRow, refresh } = useOptionalTenantTable('pos_held')
  const readHeld = () => readLocalJson<HeldSale[]>(heldKey, [])
  const readTaken = () => readLocalJson<string[]>(takenKey, [])
  const [onDevice, setOnDevice] = useState(readHeld)
  const [taken, setTaken] = useState(readTaken)
  const telling = useRef(Promise.resolve())

  function keep(sales: HeldSale[]) {
    writeLocalJson(heldKey, sales)
    setOnDevice(sales)
  }
  const forget = (id: string) => keep(readHeld().filter(sale => sale.id !== id))

  function noteTaken(ids: string[]) {
    writeLocalJson(takenKey, ids)
    setTaken(ids)
  }

  const takeOff = (id: string) => supabase.from('pos_held').delete().eq('id', id).select('id').abortSignal(patience())

  async function shareAll() {
    for (const { id, cart } of readHeld()) {
      // Taken up since.
      if (!readHeld().some(sale => sale.id === id)) continue
      const row = { id, register_name: register, cashier_name: cashier, label: cart.customer, cart }
      const answer = await supabase.from('pos_held').insert(row).select().abortSignal(patience()).single()
      if (isUnheard(answer)) return
      if (answer.data) takeRows([answer.data])
      // Or else it got there before, and only the answer was lost.
      if (answer.data || answer.error.code === '23505') forget(id)
    }
    for (const id of readTaken()) {
      if (isUnheard(await takeOff(id))) return
      setRows(others => others.filter(row => row.id !== id))
      noteTaken(readTaken().filter(other => other !== id))
    }
  }

  /** One thing after the other: a sale can be taken up before the server has it. */
  function tellServer() {
    if (!exists || readHeld().length + readTaken().length === 0) return
    telling.current = telling.current.then(shareAll).catch(() => {})
  }
  const tryToTell = useEffectEvent(tellServer)
  // biome-ignore lint/correctness/useExhaustiveDependencies: before that there is nobody to tell
  useEffect(() => {
    tryToTell()
    const timer = setInterval(tryToTell, SHARE_EVERY_MS)
    window.addEventListener('online', tryToTell)
    return () => {
      clearInterval(timer)
      window.removeEventListener('online', tryToTell)
    }
  }, [exists])

  const shared = rows
    // What was put aside before there were registers waits at all of them.
    .filter(row => [register, ONLY_TILL].includes(row.register_name) && !onDevice.some(({ id }) => id === row.id))
    .map(({ id, created_at, cart, cashier_name }) => ({ id, at: timeOf(created_at), cart, by: cashier_name }))

  return {
    held: [...onDevice, ...shared].filter(({ id }) => !taken.includes(id)),
    refresh,
    tellServer,
    park(cart) {
      keep([{ id: uid(), at: timeOf(new Date()), cart }, ...readHeld()])
      tellServer()
    },
    async drop({ id }) {
      if (readHeld().some(sale => sale.id === id)) {
        forget(id)
        // It may be on its way to the server.
        if (exists) noteTaken([...readTaken(), id])
        tellServer()
        return true
      }
      return deleteRow(id, async () => {
        const answer = await takeOff(id)
        if (isUnheard(answer)) return noteTaken([...readTaken(), id])
        if (answer.error) throw answer.error
        if (answer.data.length === 0) throw new Error(tableText(storedLang(), 'gone'))
      })
    },
  }
}
