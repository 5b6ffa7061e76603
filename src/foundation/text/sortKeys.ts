import { textOrder } from './order'

// Each of these weighs by itself, unlike ligatures and the letters of some other scripts.
const PLAIN =
  /^[\x20-\x7e\xa0-\xa7\xa9\xab-\xae\xb0\xb1\xb4-\xb7\xbb\xbf-\xc5\xc7-\xde\xe0-\xe5\xe7-\xff\u060c\u061b\u061f\u0621-\u0652\u0660-\u066d\u0671\u067e\u0686\u0698\u06a9\u06af\u06cc\u06f0-\u06f9\u200e\u200f\u2013\u2014\u2018-\u201d\u2022\u2066-\u2069]*$/
const isDigit = (code: number) =>
  (code >= 0x30 && code <= 0x39) || (code >= 0x660 && code <= 0x669) || (code >= 0x6f0 && code <= 0x6f9)

/**
 * Keys that sort by `<` as `textOrder` sorts the texts, at a quarter of the time: a long list has to be
 * reordered without a pause. Null when a text holds characters that only `textOrder` can weigh.
 */
export function sortKeys(texts: string[]): string[] | null {
  // The same cities and names come again and again.
  const keys = new Map(texts.map(text => [text, '']))
  const used = new Uint8Array(0x10000)
  for (const text of keys.keys()) for (let at = 0; at < text.length; at++) used[text.charCodeAt(at)] = 1
  const characters = Array.from(used, (found, code) => (found ? String.fromCharCode(code) : '')).filter(Boolean)
  if (!PLAIN.test(characters.join(''))) return null

  // Characters that differ by case or accent share a rank; those that don't count at all have rank 0.
  const ranks = new Uint16Array(0x10000)
  const ranked = [...characters.filter(one => !isDigit(one.charCodeAt(0)) && textOrder.compare(one, '') !== 0), '0']
  let rank = 0
  ranked.sort(textOrder.compare).forEach((one, at) => {
    if (at === 0 || textOrder.compare(ranked[at - 1], one) !== 0) rank++
    ranks[one.charCodeAt(0)] = rank
  })
  const numberRank = ranks[0x30]

  for (const text of keys.keys()) {
    const key: number[] = []
    // A number is its rank, how many digits it has and the digits, without leading zeros.
    let length = -1
    for (let at = 0; at < text.length; at++) {
      const code = text.charCodeAt(at)
      if (!isDigit(code)) {
        const weight = ranks[code]
        if (weight) key.push(weight)
        length = -1
        continue
      }
      if (length < 0) length = key.push(numberRank, 0) - 1
      if ((code & 0xf) === 0 && key[length] === 0) continue
      key[length]++
      key.push(code & 0xf)
    }
    keys.set(text, String.fromCharCode(...key))
  }
  return texts.map(text => keys.get(text) ?? '')
}
