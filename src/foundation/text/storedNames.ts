import { type Lang, storedLang } from './language'

/** Stands for customers who leave no name; stored, so the same in both languages. */
export const WALK_IN_CUSTOMER = 'عميل نقدي'

/** Where stock lies that names no warehouse; the same name in both languages, because it is stored. */
export const MAIN_WAREHOUSE = 'المستودع الرئيسي'

/** The names that the system itself stores, whoever reads them. */
const IN_ENGLISH = new Map([
  [WALK_IN_CUSTOMER, 'Walk-in customer'],
  [MAIN_WAREHOUSE, 'Main warehouse'],
])

/** A stored name as a page or a paper shows it. What somebody named himself stays. */
export const shownName = <Name extends string | null | undefined>(
  name: Name,
  lang: Lang = storedLang(),
): Name | string => (lang === 'en' && name && IN_ENGLISH.get(name)) || name
