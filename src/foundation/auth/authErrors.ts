import { type AuthError, isAuthRetryableFetchError } from '@supabase/supabase-js'
import type { TextKey } from '../text/dictionary'

/** As much of a refusal by the sign-in service as its texts depend on. */
type Refusal = Pick<AuthError, 'message' | 'code' | 'status'>

const saidBy = ({ message, code }: Refusal) => `${message} ${code ?? ''}`.toLowerCase()

/** What to say when no answer came, or one that isn't the service's own. Each browser words it in its own way. */
function unreachable(error: Refusal): TextKey | undefined {
  const noAnswer = isAuthRetryableFetchError(error)
  if ((noAnswer && !error.status) || /failed to fetch|network/.test(saidBy(error))) return 'no_connection'
  if (noAnswer) return 'no_answer'
  return /json/.test(saidBy(error)) ? 'conn_error' : undefined
}

/** The service speaks English. What people meet most often is said to Arabic readers as well. */
export const SAID_IN_ARABIC: Partial<Record<string, string>> = {
  'Invalid login credentials': 'البريد الإلكتروني أو كلمة السر غير صحيحة.',
  'User already registered': 'هذا البريد مسجّل لدينا. سجّل الدخول أو استعد كلمة السر.',
}

// Each of these gives the key of a text, or the service's own message where no text says it better.

export function signInErrorKey(error: Refusal): string {
  if (/email[ _]not[ _]confirmed/.test(saidBy(error))) return 'email_not_confirmed'
  return unreachable(error) ?? (error.message || 'conn_error')
}

/** For a sign-up, and for its mail sent again. */
export function signUpErrorKey(error: Refusal): string {
  const said = saidBy(error)
  if (/over_email_send_rate_limit|rate limit/.test(said)) return 'signup_rate_limited'
  if (/weak_password/.test(said) || (/password/.test(said) && /weak|short|least|characters/.test(said))) {
    return 'reg_err_password'
  }
  return unreachable(error) ?? (error.message || 'conn_error')
}

export function recoveryErrorKey(error: Refusal): TextKey {
  if (error.status === 429 || /rate.?limit|too many|seconds/.test(saidBy(error))) return 'recovery_rate_limited'
  return unreachable(error) ?? 'recovery_send_failed'
}

/** For the account's password, given again on a shared device. */
export function accountPasswordErrorKey(error: Refusal): TextKey {
  if (error.status === 429) return 'recovery_rate_limited'
  return unreachable(error) ?? 'wrong_account_password'
}

export function newPasswordErrorKey(error: Refusal): TextKey {
  if (/different from the old|same password/.test(saidBy(error))) return 'reset_same'
  return unreachable(error) ?? 'reset_failed'
}
