import { safeHttpsUrl } from '../../foundation/ads/guards'
import type { Lang } from '../../foundation/text/language'
import { studioText } from './texts'

/** Why whoever presses an ad or an offer would get nowhere; null when the link opens. */
export function linkFault(lang: Lang, kind: string | null, value: string | null): string | null {
  const link = value?.trim() ?? ''
  if (kind !== 'url' || safeHttpsUrl(link)) return null
  return studioText(lang, link.startsWith('https://') ? 'bad_link' : 'not_https')
}
