import { useEffect, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { renewTables } from '../../foundation/backend/sharedTables'

/** Lets a sample company catch up with today. Whether it still does: until then its screens look as if nobody worked there. */
export function useSampleDays(isBehind: boolean): boolean {
  const [asked, setAsked] = useState<'no' | 'yes' | 'answered'>('no')
  useEffect(() => {
    if (!isBehind || asked !== 'no') return
    setAsked('yes')
    supabase.rpc('demo_continue').then(async ({ error }) => {
      if (error) console.warn('demo_continue:', error.message)
      else await renewTables()
      setAsked('answered')
    })
  }, [isBehind, asked])
  return isBehind && asked !== 'answered'
}
