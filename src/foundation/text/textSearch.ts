import { toLatinDigits } from './numbers.ts'

const SPACE = /\s/

/** Hamza on the line, stretched letters, vowel marks, and what nobody sees: direction marks and blanks without a width. */
const MARKS = /[\u0621\u0640\u064b-\u065f\u0670\u00ad\u061c\u180e\u200b-\u200f\u202a-\u202e\u2060-\u206f\ufeff]/g

/**
 * A text as searches compare it. Letters that Arabic writers use one for the other count as the same, as capital letters
 * and small ones do; marks don't count.
 */
export const plain = (text: string): string =>
  toLatinDigits(text)
    .toLowerCase()
    .replace(/[أإآٱ]/g, 'ا')
    .replaceAll('ة', 'ه')
    .replace(/[ىئ]/g, 'ي')
    .replaceAll('ؤ', 'و')
    .replace(MARKS, '')

/**
 * Many texts as searches compare them: one long text is prepared many times faster than fifty thousand short ones. No
 * stored text holds a null character.
 */
export const plainTexts = (texts: readonly string[]): string[] =>
  texts.length > 0 ? plain(texts.join('\0')).split('\0') : []

/** Whether some texts hold all words of a query, in any order. */
export function holdsWords(texts: readonly (string | null | undefined)[], query: string): boolean {
  const text = plain(texts.filter(Boolean).join('\n'))
  return plain(query)
    .split(SPACE)
    .every(word => text.includes(word))
}

/**
 * Finds texts that hold all words of a query, for suggestions at every keystroke. Gives their places in the list: those
 * whose first word it is come first, then those that begin with it, then those with a word that does.
 */
export function textSearch(texts: readonly string[]): (query: string, limit: number) => number[] {
  const prepared = plainTexts(texts)

  return (query, limit) => {
    const [first, ...others] = plain(query).split(SPACE).filter(Boolean)
    if (!first) return prepared.slice(0, limit).map((_, place) => place)
    const found: number[][] = [[], [], [], []]
    for (let place = 0; place < prepared.length && found[0].length < limit; place++) {
      const text = prepared[place]
      const at = text.indexOf(first)
      if (at < 0 || !others.every(word => text.includes(word))) continue
      const isFirstWord = at === 0 && SPACE.test(text.charAt(first.length) || ' ')
      const rank = isFirstWord ? 0 : at === 0 ? 1 : SPACE.test(text[at - 1]) ? 2 : 3
      if (found[rank].length < limit) found[rank].push(place)
    }
    return found.flat().slice(0, limit)
  }
}
