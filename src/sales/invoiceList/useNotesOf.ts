import { useEffect, useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { InvoiceNote } from '../../foundation/backend/schema'
import { tellFailure } from '../../foundation/forms/saveMessages'

/**
 * The notes of the invoice that somebody looks at. Where the page holds only those that were issued here (`long`), the
 * others are read first; null until they are there.
 */
export function useNotesOf(invoice: string | undefined, held: InvoiceNote[], long: boolean): InvoiceNote[] | null {
  const [read, setRead] = useState<{ invoice: string; notes: InvoiceNote[] }>()
  useEffect(() => {
    if (!long || !invoice) return
    let latest = true
    const notes = supabase.from('invoice_notes').select('*').eq('invoice_id', invoice)
    notes.order('created_at', { ascending: false }).then(({ data, error }) => {
      if (!latest) return
      if (error) tellFailure(error)
      else setRead({ invoice, notes: data })
    })
    return () => {
      latest = false
    }
  }, [long, invoice])

  return useMemo(() => {
    if (!long) return held
    if (read?.invoice !== invoice) return null
    const issuedHere = new Set(held.map(({ id }) => id))
    return [...held, ...(read?.notes ?? []).filter(({ id }) => !issuedHere.has(id))]
  }, [long, held, read, invoice])
}
