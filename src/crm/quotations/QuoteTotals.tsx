/*
 * Lists the subtotal, VAT and total of a quote, with the total standing out. It calculates
 * nothing, so it serves both the stored sums in QuoteDetails and the ones QuotationForm works out
 * while typing.
 */
import type { Quotation } from '../../foundation/backend/schema'
import { VAT_PERCENT } from '../../foundation/tax/vatRate'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { FigureList } from '../customer360/FigureList'

export function QuoteTotals({ subtotal, vat, total }: Pick<Quotation, 'subtotal' | 'vat' | 'total'>) {
  const { t } = useLanguage()
  return (
    <FigureList
      figures={[
        { label: t('qt_subtotal'), value: num(subtotal), testId: 'qt-subtotal' },
        { label: fillTemplate(t('qt_vat'), { n: VAT_PERCENT }), value: num(vat), testId: 'qt-vat' },
        { label: t('qt_total'), value: num(total), testId: 'qt-total', strong: true },
      ]}
    />
  )
}
