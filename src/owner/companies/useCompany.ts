import { useCallback, useState } from 'react'
import { answersInOrder } from '../../foundation/backend/answersInOrder'
import { supabase } from '../../foundation/backend/client'
import type { TenantCompany } from '../../foundation/backend/schema'
import { useAskedAgain } from '../../foundation/backend/useAskedAgain'

const ASKED_EVERY_MS = 20_000

/** All that is known of a company, kept up to date; null while there is none. */
export function useCompany(id: string) {
  const [company, setCompany] = useState<TenantCompany | null>(null)
  const [answers] = useState(answersInOrder)
  const reload = useCallback(async () => {
    const counts = answers.ask()
    const { data, error } = await supabase.from('tenant_companies').select().eq('id', id).maybeSingle()
    if (counts(error !== null) && !error) setCompany(data)
  }, [id, answers])
  useAskedAgain(reload, ASKED_EVERY_MS)
  return { company, reload }
}
