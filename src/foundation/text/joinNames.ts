import type { Lang } from './language'
import { apart } from './ltr'

/** Names side by side, with the comma of the language. */
export const joinNames = (names: string[], lang: Lang): string => names.map(apart).join(lang === 'en' ? ', ' : '، ')
