import { useEffect } from 'react'
import { supabase } from '../backend/client'
import { setPublisherInfo, setSupportContacts } from './publisher'

/** Lays what the operator stored over the built-in publisher and support details, once for each user or visitor. */
export function usePlatformSettings(reader: string | null): void {
  useEffect(() => {
    if (!reader) return
    let current = true
    supabase
      .rpc('platform_contacts')
      .maybeSingle()
      .then(({ data }) => {
        if (!current || !data) return
        setSupportContacts({ phone: data.support_phone, email: data.support_email })
        setPublisherInfo(data.publisher_info)
      })
    return () => {
      current = false
    }
  }, [reader])
}
