import type { Lang } from '../text/language'
import { AdCanvas } from './AdCanvas'
import { AD_RATIOS } from './design'
import { type AdLink, followAdLink, type PublicAd, resolveAdLink } from './placedAds'

interface AdSlidesProps {
  ads: PublicAd[]
  current: PublicAd | undefined
  lang: Lang
  /** Gets the links that aren't web addresses. */
  onOffers?: (link: Extract<AdLink, { kind: 'offers' }>) => void
  /** Style of each slide; one with a height of its own keeps its ad inside. */
  slideClass?: string
  /** How high an ad can be. */
  height?: string
}

/** Ads stacked in one place, of which the current one shows. */
export function AdSlides({ ads, current, lang, onOffers, slideClass = '', height = '100cqh' }: AdSlidesProps) {
  return (
    <div className="grid h-full">
      {ads.map((ad, position) => {
        const isCurrent = ad === current
        const link = resolveAdLink(ad)
        const [across, down] = AD_RATIOS[ad.design.ratio]
        return (
          <div
            key={ad.id}
            data-testid={`ad-slide-${position}`}
            aria-hidden={!isCurrent}
            inert={!isCurrent}
            className={`col-start-1 row-start-1 grid justify-items-center transition-opacity lg:items-center duration-700 starting:opacity-0 motion-reduce:transition-none ${
              isCurrent ? '' : 'opacity-0'
            } ${slideClass}`}
          >
            <div style={{ width: `min(100%, ${height} * ${across / down})` }}>
              <AdCanvas
                design={ad.design}
                lang={lang}
                animate={isCurrent}
                onClick={link ? () => followAdLink(link, onOffers) : undefined}
              />
            </div>
          </div>
        )
      })}
    </div>
  )
}
