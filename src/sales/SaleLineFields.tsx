import { Plus, X } from 'lucide-react'
import type { InventoryItem } from '../foundation/backend/schema'
import { AmountInput } from '../foundation/kit/AmountInput'
import { SuggestInput } from '../foundation/kit/SuggestInput'
import { iconBtnCls, secondaryBtnCls } from '../foundation/kit/theme'
import { reportText } from '../foundation/reports/texts'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { useLanguage } from '../foundation/text/language'
import { itemSearch } from '../inventory/itemSearch'
import type { PriceOf, SaleLine } from './saleLines'

interface SaleLineFieldsProps<Line extends SaleLine> {
  lines: Line[]
  onChange: (lines: Line[]) => void
  newLine: () => Line
  /** Suggested while a line is described. */
  items: InventoryItem[]
  /** What the customer pays for one of them. */
  priceOf: PriceOf
  /** What describes a line is called. */
  label?: string
  testId: (field: 'desc' | 'qty' | 'price', at: number) => string
  addTestId: string
}

/** What a customer is offered or orders, and at which price. */
export function SaleLineFields<Line extends SaleLine>(props: SaleLineFieldsProps<Line>) {
  const { lines, onChange, newLine, items, priceOf, testId, addTestId } = props
  const { t, lang } = useLanguage()
  const label = props.label ?? t('qt_desc')
  const stock = itemSearch(items)

  const change = (line: Line, changes: Partial<SaleLine>) =>
    onChange(lines.map(one => (one === line ? { ...one, ...changes } : one)))

  function describe(line: Line, text: string, chosen: boolean) {
    const item = chosen ? stock.byCode(text) : undefined
    change(line, item ? { item, description: item.name, unit_price: priceOf(item) } : { item, description: text })
  }

  return (
    <div className="grid justify-items-start gap-2 max-sm:gap-5">
      <div aria-hidden className="flex w-full gap-2 font-medium text-slate-600 text-sm max-sm:hidden">
        <span className="min-w-0 grow">{label}</span>
        <span className="w-24 shrink-0">{t('qt_qty')}</span>
        <span className="w-32 shrink-0">{t('qt_price')}</span>
        <span className="w-8 shrink-0 pointer-coarse:w-10" />
      </div>
      {lines.map((line, at) => (
        <div key={line.id} className="flex w-full flex-wrap items-center gap-2 sm:flex-nowrap">
          <div className="min-w-0 grow max-sm:basis-full">
            <SuggestInput
              data-testid={testId('desc', at)}
              aria-label={label}
              placeholder={label}
              value={line.description}
              suggest={stock.suggest}
              onText={(text, chosen) => describe(line, text, chosen)}
            />
          </div>
          <div className="w-24 shrink-0 max-sm:flex-1">
            <AmountInput
              data-testid={testId('qty', at)}
              aria-label={t('qt_qty')}
              placeholder={t('qt_qty')}
              value={line.qty}
              onText={qty => change(line, { qty })}
            />
          </div>
          <div className="w-32 shrink-0 max-sm:flex-1">
            <AmountInput
              data-testid={testId('price', at)}
              aria-label={t('qt_price')}
              placeholder={t('qt_price')}
              value={line.unit_price}
              onText={unit_price => change(line, { unit_price })}
            />
          </div>
          <button
            type="button"
            aria-label={fillTemplate(reportText(lang, 'remove_line'), { n: at + 1 })}
            disabled={lines.length === 1}
            onClick={() => onChange(lines.filter(other => other !== line))}
            className={iconBtnCls}
          >
            <X aria-hidden className="size-4" />
          </button>
        </div>
      ))}
      <button
        type="button"
        data-testid={addTestId}
        onClick={() => onChange([...lines, newLine()])}
        className={secondaryBtnCls}
      >
        <Plus aria-hidden className="size-4" />
        {reportText(lang, 'add_line')}
      </button>
    </div>
  )
}
