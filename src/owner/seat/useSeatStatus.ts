import { useCallback, useEffect, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { Procedures } from '../../foundation/backend/schema'

/** What the caller can do about the seats; null until it is known, and where it can't be asked. */
export function useSeatStatus() {
  const [status, setStatus] = useState<Procedures['platform_owner_status']['Returns'] | null>(null)
  const renew = useCallback(async () => {
    const { data } = await supabase.rpc('platform_owner_status')
    setStatus(data)
  }, [])
  useEffect(() => {
    renew()
  }, [renew])
  return { status, renew }
}
