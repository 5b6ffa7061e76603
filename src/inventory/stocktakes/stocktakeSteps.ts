import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import { showToast } from '../../foundation/kit/notices/toasts'
import { storedLang } from '../../foundation/text/language'
import { stockFailure } from '../stockOperations'
import type { NewStocktake, SentCount, SheetLines } from './jsonColumns'
import { stocktakeText } from './texts'

/** Tells the user why nothing was saved. */
function tell(error: unknown): null {
  showToast(`⚠️ ${stockFailure(error, storedLang())}`)
  return null
}

/** What the server does with the sheets of a count. Null or false when it did nothing, which the user was told. */
export const stocktakeSteps = {
  async make(stocktake: NewStocktake) {
    const { data, error } = await supabase.rpc('make_stocktake', { p_stocktake: stocktake })
    return error ? tell(error) : data
  },

  async change(id: string, changes: { date: string; notes: string }): Promise<boolean> {
    const { data, error } = await supabase.from('stocktakes').update(changes).eq('id', id).select('id')
    if (!error && data.length > 0) return true
    tell(error ?? new Error(stocktakeText(storedLang(), 'stocktake_gone')))
    return false
  },

  /** One that somebody else deleted is gone as well. */
  async remove(id: string): Promise<boolean> {
    const { error } = await supabase.from('stocktakes').delete().eq('id', id)
    if (error) tell(error)
    return !error
  },

  /** How many items had more or less than they should; fails with the reason when nothing was approved. */
  async approve(id: string, by: string): Promise<number> {
    const { data, error } = await untilAnswered(() => supabase.rpc('approve_stocktake', { p_id: id, p_by: by }))
    if (error) throw error
    return data
  },

  async read(id: string): Promise<SheetLines> {
    const { data, error } = await supabase.rpc('stocktake_sheet', { p_id: id })
    if (error) throw error
    return data
  },

  /** Stores counts, and gives what anybody counted since a moment. */
  async count(id: string, counts: SentCount[], by: string, since: string): Promise<SheetLines> {
    const { data, error } = await supabase.rpc('count_stock', { p_id: id, p_counts: counts, p_by: by, p_since: since })
    if (error) throw error
    return data
  },
}

export type StocktakeSteps = typeof stocktakeSteps
