import { textSearch } from '../text/textSearch'
import type { Suggestion } from './SuggestInput'

export const MAX_SUGGESTIONS = 8

/** Suggests the names of records as they are typed. What that takes is prepared when it is first needed. */
export function suggestNames(records: readonly { name: string }[]): (text: string) => Suggestion[] {
  let names: string[]
  let find: ReturnType<typeof textSearch> | undefined
  return text => {
    if (!find) {
      names = [...new Set(records.map(({ name }) => name))]
      find = textSearch(names)
    }
    return find(text, MAX_SUGGESTIONS).map(place => ({ value: names[place] }))
  }
}
