/*
 * Stacks the public offer, the offer cards and the ads of two placements. Each part loads by
 * itself and appears when it has something to show, so one that is empty or fails doesn't hold
 * back the others.
 */
import { useEffect, useState } from 'react'
import { OfferBanner } from '../../foundation/ads/OfferBanner'
import { OfferCardsGrid } from '../../foundation/ads/OfferCardsGrid'
import { usePublicOffer } from '../../foundation/ads/publicOffer'
import { supabase } from '../../foundation/backend/client'
import type { StoredOfferCard } from '../../foundation/backend/schema'
import { AdSlideshow } from './AdSlideshow'

/** What the operator offers these days; nothing while that is nothing, or can't be read. */
export function OffersPanel({ onPick }: { onPick: () => void }) {
  const offer = usePublicOffer()
  const [cards, setCards] = useState<StoredOfferCard[]>([])
  // Loads the cards once, on mounting. The query is sent only when `then` is called on it. After a
  // failed read `data` is null, and the list stays empty.
  useEffect(() => {
    supabase
      .from('offer_cards')
      .select()
      // The operator reads the others too.
      .eq('active', true)
      .order('sort')
      .order('created_at')
      .then(({ data }) => data && setCards(data))
  }, [])
  return (
    <>
      {offer && <OfferBanner offer={offer} />}
      {cards.length > 0 && <OfferCardsGrid cards={cards} onPick={onPick} />}
      <AdSlideshow placement="offers" onOffers={onPick} />
      <AdSlideshow placement="guide" onOffers={onPick} />
    </>
  )
}
