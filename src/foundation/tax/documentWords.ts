import { type TextKey, translate } from '../text/dictionary'
import { type Label, labelIn } from '../text/labelIn'
import type { Lang } from '../text/language'
import { formatPercent } from '../text/numbers'
import { DOC_LABELS } from './docLabels'
import type { VatCategory } from './invoiceMaths'

type DocLabel = keyof (typeof DOC_LABELS)['ar']

export type Labels = (key: DocLabel | TextKey) => Label

const isDocLabel = (key: string): key is DocLabel => Object.hasOwn(DOC_LABELS.ar, key)

/** The words of a tax document. Its own come before those that screens show too. */
export const labelsIn =
  (lang: Lang): Labels =>
  key =>
    labelIn(lang, one => (isDocLabel(key) ? DOC_LABELS[one][key] : translate(one, key)))

const UNTAXED = { Z: 'vat_cat_z', E: 'vat_cat_e', O: 'vat_cat_o' } as const

/** How something is taxed: its rate, or the name of why it bears no VAT. */
export const vatName = <Name>(
  category: VatCategory,
  rate: number,
  nameOf: (key: (typeof UNTAXED)[keyof typeof UNTAXED]) => Name,
): Name | string => (category === 'S' ? formatPercent(rate) : nameOf(UNTAXED[category]))
