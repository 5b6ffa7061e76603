/*
 * Draws an occasion's card from its template key and data, turns the SVG into a data URL and shows
 * it as an image; missing data counts as an empty object, and the drawing is kept until its inputs
 * change.
 */
import { useMemo } from 'react'
import type { Milestone } from '../../foundation/backend/schema'
import { useLanguage } from '../../foundation/text/language'
import { renderOccasionCard, svgDataUrl } from './occasionCard'

type CardThumbProps = Pick<Milestone, 'id' | 'template_data'> & { card: string; className: string }

/** An occasion's card in small. */
export function CardThumb({ id, card, template_data, className }: CardThumbProps) {
  const { lang } = useLanguage()
  // So small, it does without its typeface.
  const picture = useMemo(
    () => svgDataUrl(renderOccasionCard(card, template_data ?? {}, lang)),
    [card, template_data, lang],
  )
  return <img data-testid={`ms-thumb-${id}`} src={picture} alt="" className={className} />
}
