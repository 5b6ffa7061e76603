import { useRef, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { readLocalJson, writeLocalJson } from '../../foundation/remember'
import { uid } from '../../foundation/text/uid'
import type { HeldSale } from '../cart/HeldSalesDialog'
import type { PosCart } from '../offlineOutbox/cart'

export const MOST_HELD = 20

const timeOf = (moment: Date | string): string =>
  new Date(moment).toLocaleTimeString('en-GB', { hour: '2-digit', minute: '2-digit' })

interface HeldSales {
  held: HeldSale[]
  park: (cart: PosCart) => void
  /** False when somebody else took it, or nobody could be asked. */
  drop: (sale: HeldSale) => Promise<boolean>
  refresh: () => void
}

/**
 * The sales that wait at a register for their customers, whichever cashier put them aside. Each waits on this device until
 * the server has it, so that nobody waits for the network, and for good where there is no table for them.
 */
export function useHeldSales(tenant: string, register: string, cashier: string): HeldSales {
  const key = `navo_pos_held_${tenant || 'x'}_${cashier}`
  const { exists, rows, takeRows, deleteRow, refresh } = useOptionalTenantTable('pos_held')
  const read = () => readLocalJson<HeldSale[]>(key, [])
  const [onDevice, setOnDevice] = useState(read)
  /** One after the other, because a sale can be recalled before the server has it. */
  const sharing = useRef(Promise.resolve())

  function keep(sales: HeldSale[]) {
    writeLocalJson(key, sales)
    setOnDevice(sales)
  }
  const forget = (id: string) => keep(read().filter(sale => sale.id !== id))

  async function share({ id, cart }: HeldSale) {
    const row = { id, register_name: register, cashier_name: cashier, label: cart.customer, cart }
    const { data } = await supabase.from('pos_held').insert(row).select().maybeSingle()
    if (!data) return
    takeRows([data])
    forget(id)
  }

  const shared = rows
    .filter(row => row.register_name === register && !onDevice.some(({ id }) => id === row.id))
    .map(({ id, created_at, cart, cashier_name }) => ({ id, at: timeOf(created_at), cart, by: cashier_name }))

  return {
    held: [...onDevice, ...shared],
    refresh,
    park(cart) {
      const sale = { id: uid(), at: timeOf(new Date()), cart }
      keep([sale, ...read()])
      if (exists) sharing.current = sharing.current.then(() => share(sale)).catch(() => {})
    },
    async drop({ id }) {
      await sharing.current
      const isHere = read().some(sale => sale.id === id)
      if (!isHere && !(await deleteRow(id))) return false
      forget(id)
      return true
    },
  }
}
