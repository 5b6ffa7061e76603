/*
 * Shows signing in and signing up as two tabs in one card and passes the session on to the caller
 * once either form has one. It holds what must outlive a form, since changing the tab unmounts the
 * other one: the selected tab, the email address and the news to show above the sign-in button.
 * Registration ends on the sign-in tab, with the new address filled in and a notice to check the
 * mail.
 */
import type { Session } from '@supabase/supabase-js'
import { useState } from 'react'
import { wasSessionEnded } from '../../foundation/backend/client'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { TabBar } from '../../foundation/kit/screens/TabBar'
import { usePlatformSettings } from '../../foundation/reference/usePlatformSettings'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { PublisherLine } from '../PublisherLine'
import { AuthFrame } from './AuthFrame'
import { takeAuthUrlError } from './authUrlError'
import { SignInForm, type SignInNews } from './SignInForm'

const SignUpForm = lazyScreen(() => import('./SignUpForm'), 'SignUpForm')

/**
 * The second heading greets in the language that is not selected: with Arabic on, the sign-in tab
 * adds "Welcome Back" below the Arabic greeting.
 */
const GREETINGS_ELSEWHERE: Record<Lang, { lang: Lang; welcome: string; welcome_back: string }> = {
  ar: { lang: 'en', welcome: 'Welcome', welcome_back: 'Welcome Back' },
  en: { lang: 'ar', welcome: 'مرحباً', welcome_back: 'مرحباً بك مجدداً' },
}

interface LoginPageProps {
  onAuthed: (session: Session) => void
}

export function LoginPage({ onAuthed }: LoginPageProps) {
  const { lang, t } = useLanguage()
  const [tab, setTab] = useState('signin')
  const [email, setEmail] = useState('')
  // Worked out once, when the page mounts. An error from the address comes before an ended
  // session, so one message shows and not both.
  const [told, setTold] = useState<SignInNews>(() => {
    if (takeAuthUrlError()) return { error: 'recovery_link_expired' }
    return wasSessionEnded() ? { notice: 'signed_out_elsewhere' } : {}
  })
  // Serves both as the text key of the main heading and as the property name in
  // GREETINGS_ELSEWHERE, so the two must keep the same names.
  const greeting = tab === 'signup' ? 'welcome' : 'welcome_back'
  const other = GREETINGS_ELSEWHERE[lang]
  usePlatformSettings('visitor')

  // News lasts until the next change of tab: a plain press on a tab passes none, which clears what
  // was told before.
  function open(next: string, news: SignInNews = {}) {
    setTab(next)
    setTold(news)
  }

  /** Who follows an offer has no account yet. On a phone the form stands above the offers. */
  function followOffer() {
    open('signup')
    window.scrollTo(0, 0)
  }

  return (
    <AuthFrame offers={followOffer}>
      <header className="mb-6 text-center">
        <h1 data-testid="auth-title" className="font-semibold text-2xl text-slate-900">
          {t(greeting)}
        </h1>
        <p data-testid="auth-title-alt" lang={other.lang} className="mt-0.5 text-slate-500 text-sm">
          {other[greeting]}
        </p>
        {tab === 'signin' && <p className="mt-2 text-slate-600 text-sm">{t('login_card_sub')}</p>}
      </header>
      <div className="mb-6">
        <TabBar
          look="block"
          spread
          label={t('login_title')}
          testId="tab"
          tabs={[
            { key: 'signin', label: t('signin') },
            { key: 'signup', label: t('signup') },
          ]}
          selected={tab}
          onSelect={key => open(key)}
        />
      </div>
      {tab === 'signup' ? (
        <SignUpForm
          onAuthed={onAuthed}
          onRegistered={address => {
            // Set together with the tab, so the sign-in form mounts with this address already in
            // it.
            setEmail(address)
            open('signin', { notice: 'signup_verified_check_email' })
          }}
        />
      ) : (
        <SignInForm email={email} onEmail={setEmail} told={told} onAuthed={onAuthed} />
      )}
      <footer className="mt-6 text-balance border-slate-100 border-t pt-4 text-center text-slate-500 text-xs">
        {t('brand_footer_line')}
        <PublisherLine className="mt-1" />
      </footer>
    </AuthFrame>
  )
}
