import { Minus, Pencil, Plus, Trash2 } from 'lucide-react'
import { memo } from 'react'
import { FittingFigure } from '../../foundation/dashboard/FittingFigure'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { StepButton } from '../../foundation/forms/StepButton'
import { inputCls } from '../../foundation/kit/theme'
import { priceWithVat } from '../../foundation/tax/invoiceMaths'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatAmount, SAR } from '../../foundation/text/numbers'
import { type PosCartLine, shownDiscount, storedDiscount } from '../offlineOutbox/cart'
import { DiscountType } from './DiscountType'
import { FigureInput } from './FigureInput'
import { ItemName } from './ItemName'
import { cartText } from './texts'

/** What the cart's line editor changes by itself. A price needs its reason, so it has a dialog of its own. */
export type LineDiscount = Partial<Pick<PosCartLine, 'discount_type' | 'discount_value'>>

export interface LineActions {
  onQty: (line: PosCartLine, qty: number) => void
  onRemove: (line: PosCartLine) => void
  onLine: (line: PosCartLine, patch: LineDiscount) => void
  /** Asks for another price and the reason for it (`PriceOverrideDialog`). */
  onPrice: (line: PosCartLine) => void
}

interface CartLineProps {
  line: PosCartLine
  isOpen: boolean
  onToggle: (line: PosCartLine) => void
  canPrice: boolean
  actions: LineActions
}

const stepCls =
  'grid size-11 shrink-0 cursor-pointer place-content-center text-slate-700 hover:bg-slate-100 ' +
  'active:bg-slate-200 disabled:cursor-not-allowed disabled:opacity-40'

/** A line of the cart. Drawn again only when it changed: a cart can hold a hundred. */
export const CartLine = memo(function CartLine({ line, isOpen, onToggle, canPrice, actions }: CartLineProps) {
  const { lang } = useLanguage()
  const isSerial = line.tracking === 'serial'
  return (
    <li data-testid={`pos-line-${line.item_code}`} className={isOpen ? 'bg-brand-tint' : undefined}>
      <div className="flex items-center gap-2 px-2 py-1.5">
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => onToggle(line)}
          className="min-h-11 min-w-0 grow cursor-pointer rounded-lg px-1 text-start"
        >
          <ItemName name={line.description} />
          <span className="block truncate text-slate-600 text-xs leading-5">
            {SAR(priceWithVat(line.unit_price))}
            {line.discount_value > 0 && ` · ${discountText(line)}`}
            {line.serial_no && ` · ${ltr(`SN ${line.serial_no}`)}`}
          </span>
        </button>
        <div className="flex shrink-0 overflow-hidden rounded-lg border border-slate-300 bg-white">
          <button
            type="button"
            aria-label={cartText(lang, 'decrease')}
            disabled={isSerial}
            onClick={() => actions.onQty(line, line.qty - 1)}
            className={stepCls}
          >
            <Minus aria-hidden className="size-5" />
          </button>
          <FigureInput
            data-testid={`pos-qty-${line.item_code}`}
            aria-label={cartText(lang, 'quantity')}
            disabled={isSerial}
            positive
            value={line.qty}
            onFigure={qty => actions.onQty(line, qty)}
            className="w-12 border-slate-200 border-x bg-white text-center! font-semibold text-slate-900 disabled:text-slate-500"
          />
          <button
            type="button"
            aria-label={cartText(lang, 'increase')}
            disabled={isSerial}
            onClick={() => actions.onQty(line, line.qty + 1)}
            className={stepCls}
          >
            <Plus aria-hidden className="size-5" />
          </button>
        </div>
      </div>
      {isOpen && <LineEditor line={line} canPrice={canPrice} actions={actions} />}
    </li>
  )
})

const discountText = (line: PosCartLine): string =>
  ltr(`−${line.discount_type === 'percent' ? `${line.discount_value}%` : SAR(shownDiscount(line))}`)

function LineEditor({ line, canPrice, actions }: Pick<CartLineProps, 'line' | 'canPrice' | 'actions'>) {
  const { lang } = useLanguage()
  return (
    <div data-testid={`pos-edit-${line.item_code}`} className="flex items-end gap-1.5 px-3 pb-3">
      <div className="min-w-0 grow basis-28">
        <p className="mb-1 text-slate-600 text-xs">{cartText(lang, 'price')}</p>
        {canPrice ? (
          <button
            type="button"
            data-testid={`pos-price-${line.item_code}`}
            aria-label={`${cartText(lang, 'price')} ${SAR(line.unit_price)}`}
            onClick={() => actions.onPrice(line)}
            className={`${inputCls} flex min-h-11 cursor-pointer items-center gap-2 px-2!`}
          >
            <Pencil aria-hidden className="size-4 shrink-0 text-brand" />
            <span className="@container min-w-0 grow text-end">
              <FittingFigure value={formatAmount(line.unit_price)} />
            </span>
          </button>
        ) : (
          <AmountInput
            data-testid={`pos-price-${line.item_code}`}
            aria-label={cartText(lang, 'price')}
            readOnly
            value={formatAmount(line.unit_price)}
            onText={() => {}}
            className={`${inputCls} min-h-11 bg-slate-100! px-2!`}
          />
        )}
      </div>
      <div className="min-w-0 grow basis-16">
        <p className="mb-1 text-slate-600 text-xs">{cartText(lang, 'line_discount')}</p>
        <FigureInput
          data-testid={`pos-disc-${line.item_code}`}
          aria-label={cartText(lang, 'line_discount')}
          value={shownDiscount(line)}
          onFigure={shown => actions.onLine(line, storedDiscount(line.discount_type, shown))}
          className={`${inputCls} min-h-11 px-2!`}
        />
      </div>
      <DiscountType
        value={line.discount_type}
        onChange={type => actions.onLine(line, storedDiscount(type, shownDiscount(line)))}
      />
      <StepButton
        name={cartText(lang, 'remove')}
        onStep={() => actions.onRemove(line)}
        look="grid size-11 shrink-0 cursor-pointer place-content-center rounded-lg text-rose-700 hover:bg-rose-50"
      >
        <Trash2 aria-hidden className="size-5" />
      </StepButton>
    </div>
  )
}
