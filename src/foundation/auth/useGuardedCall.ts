import type { AuthError } from '@supabase/supabase-js'
import { useState } from 'react'
import { useCaptchaToken } from '../forms/captcha'
import type { Lang } from '../text/language'

type Answer<Data> = { data: Data; error: null } | { data: unknown; error: AuthError }

/** The one call at a time that a form makes to the sign-in service, with the captcha that the service asks for. */
export function useGuardedCall(captchaLang?: Lang) {
  const captcha = useCaptchaToken(captchaLang)
  const [busy, setBusy] = useState(false)
  /** The key of a text, or the service's own words. */
  const [error, setError] = useState('')

  /** What the service answered; null when it refused or nothing was sent, and `error` says why. */
  async function send<Data>(
    call: (options: { captchaToken?: string }) => Promise<Answer<Data>>,
    errorKey: (error: AuthError) => string,
  ): Promise<Data | null> {
    if (!captcha.ready) {
      setError('captcha_required')
      return null
    }
    setError('')
    setBusy(true)
    try {
      const { data, error } = await call(captcha.opts)
      if (!error) return data
      setError(error.code === 'captcha_failed' ? 'captcha_required' : errorKey(error))
    } catch {
      setError('no_connection')
    } finally {
      setBusy(false)
      captcha.reset()
    }
    return null
  }

  return { busy, error, setError, send, ready: captcha.ready, captcha: captcha.widget }
}
