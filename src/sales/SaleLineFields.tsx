import { reportText } from '../foundation/lists/texts'
import { useLanguage } from '../foundation/text/language'
import { lineText } from '../inventory/documentLines/texts'
import { ItemLineFields, type ItemLineFieldsProps } from '../inventory/ItemLineFields'
import type { PriceOf, SaleLine } from './saleLines'

interface SaleLineFieldsProps<Line extends SaleLine> extends Omit<ItemLineFieldsProps<Line>, 'takes' | 'labels'> {
  /** What the customer pays for one of them. */
  priceOf: PriceOf
  /** What describes a line is called. */
  label?: string
}

/** What a customer is offered or orders, and at which price. */
export function SaleLineFields<Line extends SaleLine>({ priceOf, label, ...fields }: SaleLineFieldsProps<Line>) {
  const { t, lang } = useLanguage()
  return (
    <ItemLineFields
      {...fields}
      belowZero={lineText(lang, 'below_zero')}
      takes={item => (item ? { item, unit_price: priceOf(item) } : { item })}
      labels={{
        description: label ?? t('qt_desc'),
        qty: t('qt_qty'),
        price: t('qt_price'),
        add: reportText(lang, 'add_line'),
      }}
    />
  )
}
