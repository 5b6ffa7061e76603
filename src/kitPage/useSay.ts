import { useLanguage } from '../foundation/text/language'

/** Picks the text of the page's language. */
export function useSay() {
  const { lang } = useLanguage()
  return (ar: string, en: string) => (lang === 'en' ? en : ar)
}
