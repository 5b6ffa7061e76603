import { supabase } from '../backend/client'
import { useAnswer } from '../backend/useAnswer'
import type { AdPlacement, PublicAd } from './placedAds'

/** For the page's life: what was answered, or is being asked, for each placement. */
const asked = new Map<AdPlacement, Promise<PublicAd[]>>()

async function askPublicAds(placement: AdPlacement): Promise<PublicAd[]> {
  try {
    const { data, error } = await supabase.rpc('public_ads', { p_placement: placement })
    if (error || !Array.isArray(data) || data.length === 0) return []
    // The code that knows designs is loaded only when there is one.
    const { normalizeAdDesign } = await import('./design')
    return data.map(ad => ({ ...ad, design: normalizeAdDesign(ad.design) }))
  } catch {
    return []
  }
}

/** The published ads of a placement; none on any failure. Each placement is asked for once. */
function fetchPublicAds(placement: AdPlacement): Promise<PublicAd[]> {
  const answer = asked.get(placement) ?? askPublicAds(placement)
  asked.set(placement, answer)
  return answer
}

const NONE: PublicAd[] = []

export function usePublicAds(placement?: AdPlacement): PublicAd[] {
  return useAnswer(placement, fetchPublicAds) ?? NONE
}
