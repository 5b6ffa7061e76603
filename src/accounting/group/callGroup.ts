import { failureReason } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { storedLang } from '../../foundation/text/language'
import { groupOutcomeText } from './texts'

/** Has the server do something between companies. Null when it refused, which the user is told. */
export async function callGroup<Answer>(
  request: PromiseLike<{ data: Answer; error: null } | { data: null; error: { message: string } }>,
): Promise<{ data: Answer } | null> {
  const answer = await request
  if (!answer.error) return answer
  const lang = storedLang()
  showToast(`${groupOutcomeText(lang, 'err')}: ${failureReason(answer.error, lang)}`)
  return null
}
