import { isRequestKind, REQUEST_KINDS } from '../collaboration/requestKinds'
import type { TextKey } from '../text/dictionary'
import type { Translate } from '../text/language'

/** What human resources write without being asked. */
const AWARDED: Record<string, TextKey> = { new_hire: 'req_new_hire', bonus: 'req_bonus', penalty: 'req_penalty' }

/** The name of a kind of departmental request. One that this page doesn't know yet shows as it is stored. */
export function typeLabel(t: Translate, type: string): string {
  if (isRequestKind(type)) return t(REQUEST_KINDS[type].label)
  return Object.hasOwn(AWARDED, type) ? t(AWARDED[type]) : type
}
