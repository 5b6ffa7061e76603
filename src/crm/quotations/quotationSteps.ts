import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { Quotation } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { messageOf, tellFailure } from '../../foundation/forms/saveMessages'

export const quotePages = pagesOf('quotes_page', (q: string) => ({ p_q: q || null }))

export type NewQuote = Pick<Quotation, 'id' | 'kind' | 'customer_id' | 'lines' | 'valid_until' | 'created_by'>

/** Stores a draft. Null when it wasn't saved, which the user was told. */
export async function saveQuote(quote: NewQuote): Promise<Quotation | null> {
  const { data, error } = await untilAnswered(() => supabase.rpc('save_quote', { p_quote: quote }))
  if (error) tellFailure(error)
  return data
}

export interface QuoteMove {
  quote: Quotation
  status: Quotation['status']
  /** Who decides. */
  by: string
  /** Why the quote is accepted beyond the customer's credit limit. */
  reason?: string
}

/** Takes a quote to its next status. What is over the credit limit is for the caller to tell, any other failure was told. */
export async function moveQuote({ quote, status, by, reason }: QuoteMove): Promise<'moved' | 'over_limit' | 'failed'> {
  const { error } = await untilAnswered(() =>
    supabase.rpc('move_quote', {
      p_id: quote.id,
      p_status: status,
      p_by: by,
      p_reason: reason ?? null,
    }),
  )
  if (!error) return 'moved'
  if (!reason && messageOf(error).includes('over_credit_limit')) return 'over_limit'
  tellFailure(error)
  return 'failed'
}
