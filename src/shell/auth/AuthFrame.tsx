import type { ReactNode } from 'react'
import { usePublicAds } from '../../foundation/ads/publicAds'
import { usePublicOffer } from '../../foundation/ads/publicOffer'
import { LanguageToggle } from '../../foundation/auth/LanguageToggle'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { useLanguage } from '../../foundation/text/language'
import { AuthLogo } from './AuthLogo'
import type { OffersHandler } from './SignInAds'

// Ads come after the form, and only where there are some. Without their code the page stays as it is.
const SignInAds = lazyScreen(() => import('./SignInAds').catch(() => ({ SignInAds: Tagline })), 'SignInAds', Tagline)
const OfferBanner = lazyScreen(
  () => import('../../foundation/ads/OfferBanner').catch(() => ({ OfferBanner: () => null })),
  'OfferBanner',
  null,
)

/** Above the ads, which give it room, or below the form: it never moves what somebody is about to press. */
function Offer() {
  const offer = usePublicOffer()
  return (
    offer && (
      <OfferBanner
        offer={offer}
        className="lg:col-start-1 lg:row-start-1 lg:mb-6 lg:max-w-full lg:justify-self-center"
      />
    )
  )
}

function Tagline() {
  const { dir, t } = useLanguage()
  return (
    <p
      dir={dir}
      className="hidden self-center text-balance lg:col-start-1 lg:row-start-2 text-center font-semibold text-3xl text-brand-dark leading-snug lg:block xl:text-4xl"
    >
      {t('app_tagline')}
    </p>
  )
}

interface AuthFrameProps {
  children: ReactNode
  /** Follows the ads' links to offers. Without it the page shows no ads. */
  offers?: OffersHandler | null
}

/** The page around signing in: a card at the right, the operator's ads beside it. */
export function AuthFrame({ children, offers }: AuthFrameProps) {
  const { dir } = useLanguage()
  const ads = usePublicAds(offers ? 'login' : undefined)
  return (
    <div
      dir={dir}
      className="group relative isolate flex min-h-dvh flex-col bg-[#EFEBFF] bg-[url(/auth-bg-pearl-waves.svg)] bg-center bg-cover"
    >
      <header dir="ltr" className="flex items-center justify-between px-4 pt-4 sm:px-6 sm:pt-5">
        <LanguageToggle />
        <div className="-mx-3 -my-1 flex rounded-full px-3 py-1 transition-colors group-has-data-ad-background:bg-white/80">
          <AuthLogo h={46} tone="dark" bare className="max-sm:hidden" />
          <AuthLogo h={34} tone="dark" bare testId="auth-logo-sm" className="sm:hidden" />
        </div>
      </header>
      <div
        dir="ltr"
        className="mx-auto flex w-full max-w-[1720px] grow flex-col gap-8 px-4 py-6 sm:px-6 lg:grid lg:grid-cols-[minmax(0,1fr)_30rem] lg:grid-rows-[auto_1fr_4.5rem] lg:gap-y-0"
      >
        {/* First for keyboards and screen readers, though it stands at the right. */}
        <main dir={dir} className="w-full max-w-[30rem] self-center lg:col-start-2 lg:row-span-2 lg:row-start-1">
          <div className="rounded-3xl bg-white p-6 shadow-brand-dark/10 shadow-xl sm:p-8">{children}</div>
        </main>
        {offers && <Offer />}
        {offers && ads.length > 0 ? <SignInAds ads={ads} offers={offers} /> : <Tagline />}
      </div>
    </div>
  )
}
