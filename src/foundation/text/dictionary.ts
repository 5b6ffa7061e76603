import { FINANCE_TEXTS } from './dictionaries/finance'
import { PEOPLE_TEXTS } from './dictionaries/people'
import { SHARED_SERVICES_TEXTS } from './dictionaries/sharedServices'
import { SHELL_TEXTS } from './dictionaries/shell'
import { TRADE_TEXTS } from './dictionaries/trade'
import type { Lang } from './language'
import { type Dictionary, dictionaryOf, textIn } from './lookup'

/** Every table of texts, in the order of the dictionaries. */
export const TEXT_TABLES = {
  shell: SHELL_TEXTS,
  trade: TRADE_TEXTS,
  finance: FINANCE_TEXTS,
  people: PEOPLE_TEXTS,
  sharedServices: SHARED_SERVICES_TEXTS,
}

/** The keys of all texts that `t` gives. */
export type TextKey = {
  [Table in keyof typeof TEXT_TABLES]: keyof (typeof TEXT_TABLES)[Table]
}[keyof typeof TEXT_TABLES]

const { ar: DICT_AR, en: DICT_EN } = dictionaryOf({
  ...SHELL_TEXTS,
  ...TRADE_TEXTS,
  ...FINANCE_TEXTS,
  ...PEOPLE_TEXTS,
})

const SHARED_SERVICES_DICTIONARY = dictionaryOf(SHARED_SERVICES_TEXTS)

/** Packs of modules, laid over the base dictionaries in this order. */
const DICTIONARY_PACKS = [SHARED_SERVICES_DICTIONARY]

export const APP_DICTIONARY: Dictionary = {
  ar: Object.assign({}, DICT_AR, ...DICTIONARY_PACKS.map(pack => pack.ar)),
  en: Object.assign({}, DICT_EN, ...DICTIONARY_PACKS.map(pack => pack.en)),
}

export const translate = (lang: Lang, key: TextKey): string => textIn(APP_DICTIONARY[lang], key)
