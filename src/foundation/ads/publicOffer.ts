import { useEffect, useState } from 'react'
import { supabase } from '../backend/client'
import type { Procedures } from '../backend/schema'

export type PublicOffer = Procedures['public_offer']['Returns'][number]

/** Asked for once in the page's life. */
let asked: PromiseLike<PublicOffer | undefined> | undefined

/** What the operator offers to everybody these days; nothing on any failure. */
export function usePublicOffer(): PublicOffer | undefined {
  const [offer, setOffer] = useState<PublicOffer>()
  useEffect(() => {
    asked ??= supabase.rpc('public_offer').then(({ data }) => data?.[0])
    asked.then(setOffer)
  }, [])
  return offer
}
