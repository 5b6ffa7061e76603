import arabic from '@fontsource/ibm-plex-sans-arabic/files/ibm-plex-sans-arabic-arabic-400-normal.woff2?url'
import arabicBold from '@fontsource/ibm-plex-sans-arabic/files/ibm-plex-sans-arabic-arabic-700-normal.woff2?url'
import latin from '@fontsource/ibm-plex-sans-arabic/files/ibm-plex-sans-arabic-latin-400-normal.woff2?url'
import latinBold from '@fontsource/ibm-plex-sans-arabic/files/ibm-plex-sans-arabic-latin-700-normal.woff2?url'
import { useEffect } from 'react'
import { createStore, useStore } from '../../foundation/store'

const ARABIC = 'U+0600-06FF, U+0750-077F, U+08A0-08FF, U+FB50-FDFF, U+FE70-FEFC'
const LATIN = 'U+0000-05FF, U+1E00-2BFF'
/**
 * The bold files are declared as 800, the weight that headings and names on the cards ask for.
 */
const CUTS = [
  [arabic, 400, ARABIC],
  [arabicBold, 800, ARABIC],
  [latin, 400, LATIN],
  [latinBold, 800, LATIN],
] as const

async function dataLink(address: string): Promise<string> {
  const answer = await fetch(address)
  // An error page must not be embedded as if it were a font.
  if (!answer.ok) throw new Error(answer.statusText)
  const content = await answer.blob()
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(content)
  })
}

const loaded = createStore({ css: '' })
let loading: Promise<string> | undefined

/** The typeface of the cards, to be put into each: they look the same on every device. Without it the device's own serves. */
export function cardFonts(): Promise<string> {
  // Keeping the promise, not its result, lets overlapping calls share one download.
  loading ??= Promise.all(
    CUTS.map(
      async ([address, weight, range]) =>
        `@font-face{font-family:"IBM Plex Sans Arabic";font-weight:${weight};src:url(${await dataLink(address)});unicode-range:${range}}`,
    ),
  ).then(
    faces => {
      loaded.set({ css: faces.join('') })
      return faces.join('')
    },
    () => {
      // One failed cut fails all four. Forgetting the promise lets the next call try again, while
      // this one resolves to an empty text.
      loading = undefined
      return ''
    },
  )
  return loading
}

export function useCardFonts(): string {
  useEffect(() => {
    // The promise can be dropped: it doesn't reject when a download fails, and the CSS arrives
    // through the store.
    cardFonts()
  }, [])
  return useStore(loaded, ({ css }) => css)
}
