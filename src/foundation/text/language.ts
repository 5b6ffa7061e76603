import { createContext, useContext } from 'react'
import { recall, remember } from '../remember'
import type { TextKey } from './dictionary'

export type Lang = 'ar' | 'en'

/** The text of a dictionary key in the user's language. */
export type Translate = (key: TextKey) => string

export interface LanguageContextValue {
  lang: Lang
  dir: 'rtl' | 'ltr'
  t: Translate
  /** The text of what may be a key; anything else, such as a message of the server, stays as it is. */
  tryText: (text: string) => string
  setLang?: (lang: Lang) => void
}

export const LanguageContext = createContext<LanguageContextValue>({
  lang: 'ar',
  dir: 'rtl',
  t: key => key,
  tryText: text => text,
})

export const useLanguage = (): LanguageContextValue => useContext(LanguageContext)

/** A text that a module keeps outside the dictionaries. */
export type Bilingual = { ar?: string; en?: string }

const LANG_KEY = 'erp_lang'

/** The language chosen last on this device; Arabic unless it was English. */
export const storedLang = (): Lang => (recall(LANG_KEY) === 'en' ? 'en' : 'ar')

export const storeLang = (lang: Lang): void => remember(LANG_KEY, lang)
