import type { Bilingual } from '../../text/language'

/** A column of quantities, whose thousandths count: 18 grams of coffee are no 0.02 kg. */
export const quantityColumn = <Key extends string>(key: Key, label: string | Bilingual) =>
  ({ key, label, type: 'qty' }) as const
