import { useState } from 'react'
import { readLocalJson, remember, writeLocalJson } from '../foundation/remember'

const PREFIX = 'navo-draft-'

/**
 * What somebody is writing, by the place where he writes it. It stays on the phone until it is sent: Back, another tab or
 * a call can take him away at any time.
 */
export function useDraft<Draft>(place: string, begin: () => Draft) {
  const key = PREFIX + place
  const [draft, setDraft] = useState<Draft>(() => readLocalJson(key, null) ?? begin())
  return {
    draft,
    write(next: Draft) {
      setDraft(next)
      writeLocalJson(key, next)
    },
    /** It was sent, or kept elsewhere. */
    clear() {
      setDraft(begin())
      remember(key, null)
    },
  }
}
