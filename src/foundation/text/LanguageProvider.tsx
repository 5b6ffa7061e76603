import { type ReactNode, useLayoutEffect, useMemo, useState } from 'react'
import { type Lang, LanguageContext, type LanguageContextValue, storedLang, storeLang } from './language'
import { type Texts, textIn } from './lookup'

interface LanguageProviderProps {
  dictionary: Texts
  /** The page's title: a text, or the key of one. */
  title?: string
  children: ReactNode
}

/** Holds the page's language; every front end of a site starts in the one chosen last. */
export function LanguageProvider({ dictionary, title = 'NAVO ERP v3', children }: LanguageProviderProps) {
  const [lang, setLang] = useState(storedLang)

  const language = useMemo((): LanguageContextValue & { setLang: (lang: Lang) => void } => {
    const tryText = (text: string) => textIn(dictionary, lang, text)
    return {
      lang,
      dir: lang === 'ar' ? 'rtl' : 'ltr',
      t: tryText,
      tryText,
      setLang: next => {
        setLang(next)
        storeLang(next)
      },
    }
  }, [dictionary, lang])

  useLayoutEffect(() => {
    document.documentElement.dir = language.dir
    document.documentElement.lang = language.lang
    document.title = language.tryText(title)
  }, [language, title])

  return <LanguageContext value={language}>{children}</LanguageContext>
}
