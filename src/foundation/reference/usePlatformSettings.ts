import { useEffect } from 'react'
import { supabase } from '../backend/client'
import { isOutage } from '../forms/saveMessages'
import { setPublisherInfo, setSupportContacts } from './publisher'

const AGAIN_MS = 5000

/** Lays what the operator stored over the built-in publisher and support details, once for each user or visitor. */
export function usePlatformSettings(reader: string | null): void {
  useEffect(() => {
    if (!reader) return
    let current = true
    let again: ReturnType<typeof setTimeout> | undefined
    async function read() {
      const { data, error } = await supabase.rpc('platform_contacts').maybeSingle()
      if (!current) return
      // The operator's books count VAT from the day that this tells.
      if (isOutage(error)) again = setTimeout(read, AGAIN_MS)
      if (!data) return
      setSupportContacts({ phone: data.support_phone, email: data.support_email })
      setPublisherInfo(data.publisher_info)
    }
    read()
    return () => {
      current = false
      clearTimeout(again)
    }
  }, [reader])
}
