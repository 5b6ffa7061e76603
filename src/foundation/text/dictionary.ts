import { FINANCE_TEXTS } from './dictionaries/finance'
import { HOME_TEXTS } from './dictionaries/home'
import { KIT_TEXTS } from './dictionaries/kit'
import { PEOPLE_TEXTS } from './dictionaries/people'
import { SHARED_SERVICES_TEXTS } from './dictionaries/sharedServices'
import { SHELL_TEXTS } from './dictionaries/shell'
import { TRADE_TEXTS } from './dictionaries/trade'
import { addTexts, FRAME_DICTIONARY } from './frameDictionary'
import type { Lang } from './language'
import { type Texts, textIn } from './lookup'

/** Tables that are there once the frame is. */
const FRAME_TABLES = { shell: SHELL_TEXTS, home: HOME_TEXTS, kit: KIT_TEXTS }

/** Tables that come with the first module. */
export const MODULE_TABLES = {
  trade: TRADE_TEXTS,
  finance: FINANCE_TEXTS,
  people: PEOPLE_TEXTS,
  sharedServices: SHARED_SERVICES_TEXTS,
}

export const TEXT_TABLES = { ...FRAME_TABLES, ...MODULE_TABLES }

/** The keys of all texts that `t` gives. */
export type TextKey = {
  [Table in keyof typeof TEXT_TABLES]: keyof (typeof TEXT_TABLES)[Table]
}[keyof typeof TEXT_TABLES]

/** All texts. It is the frame's own dictionary, so that the page around a module knows them as well. */
export const APP_DICTIONARY: Texts = FRAME_DICTIONARY
for (const table of [HOME_TEXTS, ...Object.values(MODULE_TABLES)]) addTexts(table)

export const translate = (lang: Lang, key: TextKey): string => textIn(APP_DICTIONARY, lang, key)
