import { FINANCE_TEXTS } from './dictionaries/finance'
import { KIT_TEXTS } from './dictionaries/kit'
import { PEOPLE_TEXTS } from './dictionaries/people'
import { SHARED_SERVICES_TEXTS } from './dictionaries/sharedServices'
import { SHELL_TEXTS } from './dictionaries/shell'
import { TRADE_TEXTS } from './dictionaries/trade'
import { FRAME_DICTIONARY } from './frameDictionary'
import type { Lang } from './language'
import { type Dictionary, dictionaryOf, textIn } from './lookup'

/** Tables that are there from the start. */
const FRAME_TABLES = { shell: SHELL_TEXTS, kit: KIT_TEXTS }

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

const ofModules = dictionaryOf(Object.assign({}, ...Object.values(MODULE_TABLES)))

/** All texts. It is the frame's own dictionary, so that the page around a module knows them as well. */
export const APP_DICTIONARY: Dictionary = FRAME_DICTIONARY
Object.assign(APP_DICTIONARY.ar, ofModules.ar)
Object.assign(APP_DICTIONARY.en, ofModules.en)

export const translate = (lang: Lang, key: TextKey): string => textIn(APP_DICTIONARY[lang], key)
