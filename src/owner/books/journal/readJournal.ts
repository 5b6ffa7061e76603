import { supabase } from '../../../foundation/backend/client'
import { addDays, addMonths } from '../../../foundation/text/dates'
import type { CashMovement } from '../reports/jsonColumns'

interface Period {
  p_from: string
  p_to: string
  p_vat_effective: string
}

/** All that moved in a period, one month after the other: a year of it is too much for one answer. */
export async function readJournal({ p_from, p_to, p_vat_effective }: Period): Promise<CashMovement[]> {
  const movements: CashMovement[] = []
  for (let from: string | null = p_from; from && from <= p_to; ) {
    const next: string = addMonths(`${from.slice(0, 7)}-01`, 1) ?? ''
    const last = addDays(-1, new Date(next))
    const month = { p_from: from, p_to: last < p_to ? last : p_to, p_vat_effective }
    const { data } = await supabase.rpc('platform_journal', month).throwOnError()
    for (const movement of data) movements.push(movement)
    from = next
  }
  return movements
}
