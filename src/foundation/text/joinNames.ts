import type { Lang } from './language'

/** Names side by side, with the comma of the language. */
export const joinNames = (names: string[], lang: Lang): string => names.join(lang === 'en' ? ', ' : '، ')
