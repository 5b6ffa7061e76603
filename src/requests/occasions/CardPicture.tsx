/*
 * Draws a greeting card as SVG in the reader's language and fonts, and gives it out as a data URL
 * or straight as an image.
 */
import { useMemo } from 'react'
import { useLanguage } from '../../foundation/text/language'
import { useCardFonts } from './cardFonts'
import { type CardData, renderOccasionCard, svgDataUrl } from './occasionCard'

/** A greeting card in the reader's language, as large as it is wanted. */
export function useCardLink(kind: string, data: CardData | null): string | null {
  const { lang } = useLanguage()
  const fonts = useCardFonts()
  // Data is compared by identity, so a caller that builds a new object on each render has the card
  // drawn anew each time. Null data gives a null link.
  return useMemo(() => data && svgDataUrl(renderOccasionCard(kind, data, lang, fonts)), [kind, data, lang, fonts])
}

export function CardPicture({ kind, data, className }: { kind: string; data: CardData; className?: string }) {
  const link = useCardLink(kind, data)
  return link && <img src={link} alt="" className={`aspect-8/5 w-full ${className}`} />
}
