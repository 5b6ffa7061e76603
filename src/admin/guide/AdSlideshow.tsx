/*
 * Reads the ads of one placement and shows them as slides with dots below. `useAdSlideIndex` turns
 * the list into one `slides` object that the frame, the slides and the dots share, so they agree
 * on the current ad.
 */
import { AdDots } from '../../foundation/ads/AdDots'
import { AdSlides } from '../../foundation/ads/AdSlides'
import type { AdLink, AdPlacement } from '../../foundation/ads/placedAds'
import { usePublicAds } from '../../foundation/ads/publicAds'
import { adText } from '../../foundation/ads/texts'
import { useAdSlideIndex } from '../../foundation/ads/useAdSlideIndex'
import { useLanguage } from '../../foundation/text/language'

interface AdSlideshowProps {
  placement: AdPlacement
  /** Gets the links that aren't web addresses. */
  onOffers?: (link: Extract<AdLink, { kind: 'offers' }>) => void
}

/** The operator's ads of a placement, one after the other; nothing while there are none. */
export function AdSlideshow({ placement, onOffers }: AdSlideshowProps) {
  const { lang } = useLanguage()
  const ads = usePublicAds(placement)
  const slides = useAdSlideIndex(ads)
  // Has to stand below the hooks: React needs the same hooks on each render, and the list can go
  // from empty to filled while this is mounted.
  if (ads.length === 0) return null
  return (
    <section
      aria-label={adText(lang, 'ads')}
      data-testid={`ads-${placement}`}
      {...slides.frame}
      className="grid justify-items-center gap-2"
    >
      <div className="w-full">
        <AdSlides
          ads={ads}
          current={slides.cur}
          lang={lang}
          onOffers={onOffers}
          slideClass="items-center"
          height="18rem"
        />
      </div>
      <AdDots slides={slides} />
    </section>
  )
}
