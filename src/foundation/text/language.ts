import { createContext, useContext } from 'react'
import { recall, remember } from '../remember'

export type Lang = 'ar' | 'en'

export interface LanguageContextValue {
  lang: Lang
  dir: 'rtl' | 'ltr'
  /** The text of a dictionary key, or the key itself when there is none. */
  t: (key: string) => string
  setLang?: (lang: Lang) => void
}

export const LanguageContext = createContext<LanguageContextValue>({ lang: 'ar', dir: 'rtl', t: key => key })

export const useLanguage = (): LanguageContextValue => useContext(LanguageContext)

/** A text that a module keeps outside the dictionaries. */
export type Bilingual = { ar?: string; en?: string }

const LANG_KEY = 'erp_lang'

/** The language chosen last on this device; Arabic unless it was English. */
export const storedLang = (): Lang => (recall(LANG_KEY) === 'en' ? 'en' : 'ar')

export const storeLang = (lang: Lang): void => remember(LANG_KEY, lang)
