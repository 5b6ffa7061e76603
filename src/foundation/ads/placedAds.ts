import type { Procedures } from '../backend/schema'
import type { AdDesign } from './design'
import { safeHttpsUrl } from './guards'

export const AD_PLACEMENTS = ['login', 'guide', 'offers'] as const
export type AdPlacement = (typeof AD_PLACEMENTS)[number]

export const AD_LINK_KINDS = ['offers', 'plan', 'url', 'none'] as const

/** An ad as visitors get it. */
export type PublicAd = Omit<Procedures['public_ads']['Returns'][number], 'design'> & { design: AdDesign }

export type AdLink = { kind: 'url'; url: string } | { kind: 'offers'; plan: string }

/** What a click on an ad does; null when the ad can't be clicked. */
export function resolveAdLink(ad: { link_kind?: string | null; link_value?: string | null }): AdLink | null {
  if (ad.link_kind === 'none') return null
  if (ad.link_kind === 'url') {
    const url = safeHttpsUrl(ad.link_value)
    return url ? { kind: 'url', url } : null
  }
  return { kind: 'offers', plan: ad.link_kind === 'plan' ? (ad.link_value ?? '') : '' }
}

/** Opens the address of an ad in a window of its own, or hands the host its offers. */
export function followAdLink(link: AdLink, onOffers?: (link: Extract<AdLink, { kind: 'offers' }>) => void): void {
  if (link.kind === 'url') window.open(link.url, '_blank', 'noopener,noreferrer')
  else onOffers?.(link)
}
