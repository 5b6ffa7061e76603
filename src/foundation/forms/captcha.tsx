import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { Notice } from '../kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../kit/theme'
import { type Lang, useLanguage } from '../text/language'
import { formText } from './formTexts'

/** Empty switches the challenge off. */
const CAPTCHA_SITE_KEY = (import.meta.env.VITE_CAPTCHA_SITE_KEY ?? '').trim()

const SCRIPT_ADDRESS = 'https://challenges.cloudflare.com/turnstile/v0/api.js?render=explicit'

interface ChallengeOptions {
  sitekey: string
  theme: 'auto'
  language: Lang | 'auto'
  callback: (token: string) => void
  'expired-callback': () => void
  'error-callback': () => void
}

/** What the captcha service's script puts on the page. */
interface CaptchaService {
  render: (box: HTMLElement, options: ChallengeOptions) => string
  remove: (challenge: string) => void
}

declare global {
  interface Window {
    turnstile?: CaptchaService
  }
}

let loading: Promise<CaptchaService> | null = null

/** Loads the service's script once for the page; after a failure the next call tries again. */
export function loadCaptchaScript(): Promise<CaptchaService> {
  if (typeof window === 'undefined') return Promise.reject(new Error('no_window'))
  if (window.turnstile) return Promise.resolve(window.turnstile)
  loading ??= new Promise<CaptchaService>((resolve, reject) => {
    const script = document.createElement('script')
    const fail = (reason: string) => {
      loading = null
      script.remove()
      reject(new Error(reason))
    }
    script.src = SCRIPT_ADDRESS
    script.async = true
    script.defer = true
    script.onload = () => (window.turnstile ? resolve(window.turnstile) : fail('turnstile_missing'))
    script.onerror = () => fail('turnstile_load_failed')
    document.head.append(script)
  })
  return loading
}

interface CaptchaWidgetProps {
  /** Gets an empty text when a token is no longer good. */
  onToken: (token: string) => void
  onFailed: () => void
  lang?: Lang
}

/** The box in which the service draws its challenge. */
export function CaptchaWidget({ onToken, onFailed, lang }: CaptchaWidgetProps) {
  const box = useRef<HTMLDivElement>(null)

  useEffect(() => {
    let gone = false
    let remove = () => {}
    loadCaptchaScript().then(
      service => {
        if (gone || !box.current) return
        const challenge = service.render(box.current, {
          sitekey: CAPTCHA_SITE_KEY,
          theme: 'auto',
          language: lang ?? 'auto',
          callback: onToken,
          'expired-callback': () => onToken(''),
          'error-callback': () => {
            onToken('')
            onFailed()
          },
        })
        remove = () => service.remove(challenge)
      },
      () => gone || onFailed(),
    )
    return () => {
      gone = true
      try {
        remove()
      } catch {
        // The service has taken it away itself.
      }
    }
  }, [onToken, onFailed, lang])

  return <div ref={box} data-testid="captcha-widget" className="flex justify-center" />
}

export interface CaptchaToken {
  enabled: boolean
  failed: boolean
  /** Whether the form may be sent. */
  ready: boolean
  /** For the options of the call that the challenge guards. */
  opts: { captchaToken?: string }
  /** Due after every call, because a token serves one. */
  reset: () => void
  /** Belongs just above the submit button. */
  widget: ReactNode
}

/** The captcha of one form. */
export function useCaptchaToken(lang?: Lang): CaptchaToken {
  const page = useLanguage()
  const [token, setToken] = useState('')
  const [failed, setFailed] = useState(false)
  const [round, setRound] = useState(0)
  const enabled = CAPTCHA_SITE_KEY !== ''

  const takeToken = useCallback((next: string) => {
    setToken(next)
    if (next) setFailed(false)
  }, [])
  const fail = useCallback(() => setFailed(true), [])
  const reset = useCallback(() => {
    setToken('')
    setRound(last => last + 1)
  }, [])

  return {
    enabled,
    failed,
    ready: !enabled || token !== '',
    opts: enabled ? { captchaToken: token } : {},
    reset,
    widget: enabled && (
      <div className="[&>:not(:empty)+*]:mt-3">
        <CaptchaWidget key={round} onToken={takeToken} onFailed={fail} lang={lang} />
        {failed && (
          <Notice
            tone="risk"
            role="alert"
            testId="captcha-failed"
            action={
              <button type="button" onClick={reset} className={`${secondaryBtnCls} ${compactBtnCls}`}>
                {page.t('ss_retry')}
              </button>
            }
          >
            {formText(page.lang, 'captcha_failed')}
          </Notice>
        )}
      </div>
    ),
  }
}
