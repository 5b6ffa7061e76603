import { useState } from 'react'
import { readLocalJson, remember } from '../foundation/remember'

const PREFIX = 'navo-draft-'

/**
 * What somebody is writing, by the place where he writes it. It stays on the phone until it is sent: Back, another tab or
 * a call can take him away at any time.
 */
export function useDraft<Draft>(place: string, begin: () => Draft) {
  const key = PREFIX + place
  const [draft, setDraft] = useState<Draft>(() => readLocalJson(key, null) ?? begin())
  const keep = (next: Draft) => remember(key, next === '' ? null : JSON.stringify(next))
  return {
    draft,
    write(next: Draft) {
      setDraft(next)
      keep(next)
    },
    /** Changes what stands there by now, also if its screen was left and opened again. */
    change(how: (latest: Draft) => Draft) {
      setDraft(how)
      keep(how(readLocalJson(key, null) ?? begin()))
    },
    /** It was sent, or kept elsewhere. */
    clear() {
      setDraft(begin())
      remember(key, null)
    },
  }
}
