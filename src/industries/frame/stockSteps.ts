import type { InventoryItem } from '../../foundation/backend/schema'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { messageOf, tellFailure } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { storedLang } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { materialText } from './texts'

/** What a procedure gave, once the stock that it changed is shown; null when it refused, which the user was told. */
export function takeStep<Answer>({
  data,
  error,
}: {
  data: Answer | null
  error: { message: string } | null
}): Answer | null {
  const [, code] = /^item_missing: (.*)/.exec(error ? messageOf(error) : '') ?? []
  if (code !== undefined) showToast(`⚠️ ${materialText(storedLang(), 'item_missing')} ${ltr(code)}`)
  else if (error) tellFailure(error)
  if (data instanceof Object && 'items' in data) {
    sharedTables.inventory.actions.takeRows(data.items as InventoryItem[])
  }
  return data
}
