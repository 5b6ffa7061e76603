import { useMemo } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { InvoiceNote } from '../../foundation/backend/schema'
import { useAnswer } from '../../foundation/backend/useAnswer'
import { tellFailure } from '../../foundation/forms/saveMessages'

async function readNotes(invoice: string): Promise<InvoiceNote[] | null> {
  const notes = supabase.from('invoice_notes').select('*').eq('invoice_id', invoice)
  const { data, error } = await notes.order('created_at', { ascending: false })
  if (error) tellFailure(error)
  return data
}

/**
 * The notes of the invoice that somebody looks at. Where the page holds only those that were issued here (`long`), the
 * others are read first; null until they are there.
 */
export function useNotesOf(invoice: string | undefined, held: InvoiceNote[], long: boolean): InvoiceNote[] | null {
  const read = useAnswer(long ? invoice : undefined, readNotes)
  return useMemo(() => {
    if (!long || !invoice) return held
    if (!read) return null
    const issuedHere = new Set(held.map(({ id }) => id))
    return [...held, ...read.filter(({ id }) => !issuedHere.has(id))]
  }, [long, held, read, invoice])
}
