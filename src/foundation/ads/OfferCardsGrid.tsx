import { useMemo } from 'react'
import { offerCtaText, offerLinkUrl, splitOfferRows } from '../reference/offerCards'
import { useLanguage } from '../text/language'
import { normalizeOfferCard, type OfferCard, offerCardToPricingCard } from './offerCard'
import { PricingCard } from './PricingCard'
import { adText } from './texts'

interface OfferCardsGridProps {
  /** Rows as stored, filtered and in order. */
  cards: unknown[]
  onPick?: (pick: { key: string }) => void
  testPrefix?: string
  /** Shows the buttons without letting them do anything. */
  preview?: boolean
  /** Keeps each row on one line, at the exact widths of its cards. */
  fit?: boolean
}

/** Offer cards in rows as even as possible. */
export function OfferCardsGrid({
  cards,
  onPick,
  testPrefix = 'oc',
  preview = false,
  fit = false,
}: OfferCardsGridProps) {
  const { lang } = useLanguage()
  const rows = useMemo(() => splitOfferRows(cards.map(normalizeOfferCard)), [cards])

  function pick(card: OfferCard) {
    if (preview) return
    if (card.link_kind === 'url') {
      const url = offerLinkUrl(card.link_value)
      if (url) window.open(url, '_blank', 'noopener,noreferrer')
      return
    }
    const key = card.link_value || card.plan_key
    if (key) onPick?.({ key })
  }

  return (
    <div data-testid={`${testPrefix}-grid`} className={`flex flex-col items-center gap-6 ${fit ? '' : 'w-full'}`}>
      {rows.map((row, index) => (
        <div
          key={row[0].id}
          data-testid={`${testPrefix}-row-${index}`}
          className={`flex items-stretch justify-center gap-6 ${fit ? '' : 'w-full flex-wrap'}`}
        >
          {row.map(card => (
            <div
              key={card.id}
              className={`flex ${fit ? 'shrink-0' : 'max-w-full'}`}
              style={{ width: card.width, minHeight: card.height || undefined }}
            >
              <PricingCard
                p={offerCardToPricingCard(card, lang)}
                ctaLabel={offerCtaText(card, lang, adText(lang, 'subscribe'))}
                onPick={card.link_kind === 'none' ? undefined : () => pick(card)}
                testPrefix={`${testPrefix}-${card.id ?? 'x'}`}
                className="w-full"
              />
            </div>
          ))}
        </div>
      ))}
    </div>
  )
}
