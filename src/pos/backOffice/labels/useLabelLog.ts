import { useEffect, useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import type { NewRow, PosLabelJob } from '../../../foundation/backend/schema'
import { useTableExists } from '../../../foundation/backend/useOptionalTenantTable'

const SHOWN = 20
const COLUMNS = 'id, created_at, operator, warehouse, template, total_labels, outcome'

/** A job without its items, of which it can have thousands. */
export type LabelJob = Omit<PosLabelJob, 'tenant_id' | 'items'>

/** Which labels were sent to print lately. */
export function useLabelLog() {
  const exists = useTableExists('pos_label_jobs')
  const [jobs, setJobs] = useState<LabelJob[]>([])
  const [state, setState] = useState<'loading' | 'failed' | 'read'>('loading')

  useEffect(() => {
    if (!exists) return
    const question = new AbortController()
    const newest = supabase.from('pos_label_jobs').select(COLUMNS).order('created_at', { ascending: false }).order('id')
    newest
      .limit(SHOWN)
      .abortSignal(question.signal)
      .then(({ data }) => {
        if (question.signal.aborted) return
        if (data) setJobs(data)
        setState(data ? 'read' : 'failed')
      })
    return () => question.abort()
  }, [exists])

  return {
    exists,
    jobs,
    state,
    /** False when the job wasn't written down. */
    async add(job: NewRow<'pos_label_jobs'>): Promise<boolean> {
      if (!exists) return false
      const { data } = await supabase.from('pos_label_jobs').insert(job).select(COLUMNS).single()
      if (data) setJobs(known => [data, ...known].slice(0, SHOWN))
      return data !== null
    },
  }
}
