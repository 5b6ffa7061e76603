import { failureReason, isOutage } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { type Lang, storedLang } from '../../foundation/text/language'
import { linkText } from './texts'

interface LinkError {
  message: string
  /** Of a refusal: the same in English. */
  hint?: string | null
}

/** Has the server do something with a link. Null when it refused, which the user is told; else its answer, or true. */
export async function callLinkRpc<Answer>(
  request: PromiseLike<{ data: Answer; error: null } | { data: null; error: LinkError }>,
  success: Parameters<typeof linkText>[1],
): Promise<NonNullable<Answer> | true | null> {
  const lang = storedLang()
  const { data, error } = await request
  if (!error) {
    showToast(linkText(lang, success), 'success')
    return data ?? true
  }
  showToast(linkText(lang, 'failed') + linkFailure(error, lang))
  return null
}

/** Why the server did nothing with a link. */
export function linkFailure(error: LinkError, lang: Lang): string {
  const isRefusal = error.message.startsWith('stk_link:') && !isOutage(error)
  if (!isRefusal) return failureReason(error, lang)
  return (lang === 'en' && error.hint) || error.message.replace('stk_link:', '')
}
