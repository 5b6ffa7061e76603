/*
 * Shows the operator's ads on the sign-in page in two ways, depending on their layout. Background
 * ads are drawn behind the whole page and fade in and out, the others take turns in a slideshow
 * beside the card. One slide index runs over both kinds, so the current ad decides whether the
 * slideshow is there at all, and the dots count them together. Links to offers end in the handler
 * that the caller passes in.
 */
import { useMemo } from 'react'
import { AdCanvas } from '../../foundation/ads/AdCanvas'
import { AdDots } from '../../foundation/ads/AdDots'
import { AdSlides } from '../../foundation/ads/AdSlides'
import { AD_RATIOS, fullPage } from '../../foundation/ads/design'
import { type AdLink, followAdLink, type PublicAd, resolveAdLink } from '../../foundation/ads/placedAds'
import { adText } from '../../foundation/ads/texts'
import { useAdSlideIndex } from '../../foundation/ads/useAdSlideIndex'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { type Lang, useLanguage } from '../../foundation/text/language'

/** Gets the links of ads that lead to the offers, with the plan that an ad names. */
export type OffersHandler = (link: Extract<AdLink, { kind: 'offers' }>) => void

interface SignInAdsProps {
  ads: PublicAd[]
  offers: OffersHandler
}

/**
 * No current ad counts as no background, so the slideshow section is shown in that case.
 */
const isBackground = (ad: PublicAd | undefined) => ad?.design.layout === 'background'

/** An ad behind the whole page, large enough to cover it. */
function AdBackground({ ad, current, lang }: { ad: PublicAd; current: boolean; lang: Lang }) {
  // Used as width / height to cover the window. With 16 by 9 in a window of 1000 x 900, the height
  // asks for 1600 and wins over 1000; in one of 2000 x 900 the window's width of 2000 wins.
  const [width, height] = AD_RATIOS[ad.design.ratio]
  // Kept while the design is the same object, so a change of slide does not build a new one.
  const design = useMemo(() => fullPage(ad.design), [ad.design])
  return (
    <div
      aria-hidden="true"
      data-testid={current ? 'ad-background' : undefined}
      data-ad-background={current || undefined}
      className={`pointer-events-none fixed inset-0 -z-10 grid place-content-center overflow-hidden transition-opacity duration-700 motion-reduce:transition-none ${
        current ? '' : 'opacity-0'
      }`}
    >
      <div style={{ width: `max(100vw, 100vh * ${width / height})` }}>
        <AdCanvas design={design} lang={lang} animate={current} />
      </div>
    </div>
  )
}

/** The operator's ads, beside the card of the sign-in page or behind all of it. */
export function SignInAds({ ads, offers }: SignInAdsProps) {
  const { lang, dir } = useLanguage()
  const slides = useAdSlideIndex(ads)
  // Compared by identity below to find the background to show. The other backgrounds stay mounted
  // but transparent, which is what lets one fade into the next.
  const { cur, frame } = slides
  // A background lets clicks pass through it, so its link gets a button in the footer. For other
  // ads this stays null, and the slideshow receives the offers handler itself.
  const link = cur && isBackground(cur) ? resolveAdLink(cur) : null
  return (
    <>
      {ads.filter(isBackground).map(ad => (
        <AdBackground key={ad.id} ad={ad} current={ad === cur} lang={lang} />
      ))}
      {!isBackground(cur) && (
        <section
          aria-label={adText(lang, 'ads')}
          data-testid="ad-slideshow"
          {...frame}
          className="lg:col-start-1 lg:row-start-2"
        >
          <AdSlides
            ads={ads.filter(ad => !isBackground(ad))}
            current={cur}
            lang={lang}
            onOffers={offers}
            slideClass="lg:h-full lg:[container-type:size]"
          />
        </section>
      )}
      <footer className="flex flex-col gap-4 max-lg:mt-auto sm:grid sm:grid-cols-[1fr_auto_1fr] lg:col-span-full lg:row-start-3 lg:self-end">
        <div className="self-center sm:col-start-2 sm:row-start-1">
          <AdDots slides={slides} />
        </div>
        {link && (
          <button
            type="button"
            dir={dir}
            data-testid="auth-offers-link"
            onClick={() => followAdLink(link, offers)}
            className={`${secondaryBtnCls} self-start justify-self-start sm:col-start-1 sm:row-start-1`}
          >
            {adText(lang, 'see_offers')}
          </button>
        )}
      </footer>
    </>
  )
}
