import { Minus, Plus } from 'lucide-react'
import type { RefObject } from 'react'
import { OneLine } from '../../foundation/kit/OneLine'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { FigureInput } from '../cart/FigureInput'
import type { PosCartLine } from '../offlineOutbox/cart'
import { PosStatTile } from '../pieces/tiles'
import { priceOfLine } from './priceOfLine'
import { deskText } from './texts'

interface LastLineProps {
  line: PosCartLine | undefined
  quantityKey: string
  qtyRef: RefObject<HTMLInputElement | null>
  onQty: (line: PosCartLine, qty: number) => void
}

const stepCls =
  'grid size-12 shrink-0 cursor-pointer place-content-center rounded-lg border border-slate-300 bg-white text-slate-700 ' +
  'hover:bg-slate-50 active:bg-slate-200 disabled:cursor-not-allowed disabled:opacity-40'

/** What was scanned last, large enough to be checked in passing. */
export function LastLine({ line, quantityKey, qtyRef, onQty }: LastLineProps) {
  const { lang } = useLanguage()
  if (!line) {
    return (
      <p data-testid="cashier-last" className={`${cardCls} shrink-0 px-4 py-8 text-center text-slate-600`}>
        {deskText(lang, 'scan_first')}
      </p>
    )
  }
  const price = priceOfLine(line)
  // Each serial number is a line of its own.
  const isSerial = line.tracking === 'serial'
  return (
    <section data-testid="cashier-last" className={`${cardCls} grid shrink-0 grid-cols-1 gap-3 p-3`}>
      <div className="flex flex-wrap items-end justify-between gap-x-4 gap-y-2">
        <div className="min-w-40 grow basis-0">
          <div data-testid="last-name" className="font-bold text-2xl text-slate-900">
            <OneLine text={line.description} />
          </div>
          <p className="text-slate-600 text-sm">{ltr(line.item_code)}</p>
        </div>
        <div className="flex items-center gap-1.5">
          <span className="me-1 text-slate-600 text-xs">
            {deskText(lang, 'quantity')} ({quantityKey})
          </span>
          <button
            type="button"
            data-testid="last-minus"
            aria-label={deskText(lang, 'less')}
            onClick={() => onQty(line, line.qty - 1)}
            className={stepCls}
          >
            <Minus aria-hidden className="size-5" />
          </button>
          <FigureInput
            ref={qtyRef}
            data-testid="last-qty"
            aria-label={deskText(lang, 'last_quantity')}
            disabled={isSerial}
            positive
            value={line.qty}
            onFigure={qty => qty > 0 && onQty(line, qty)}
            className={`${inputCls} h-12 w-20! text-center! font-bold text-xl!`}
          />
          <button
            type="button"
            data-testid="last-plus"
            aria-label={deskText(lang, 'more')}
            disabled={isSerial}
            onClick={() => onQty(line, line.qty + 1)}
            className={stepCls}
          >
            <Plus aria-hidden className="size-5" />
          </button>
        </div>
      </div>
      <div className="grid grid-cols-2 gap-2 sm:grid-cols-4">
        <PosStatTile label={deskText(lang, 'before_vat')} value={SAR(price.unit)} tid="last-before" />
        <PosStatTile
          label={`${deskText(lang, 'vat')} ${ltr(`${line.tax_rate}%`)}`}
          value={SAR(price.vatUnit)}
          tid="last-vat"
        />
        <PosStatTile label={deskText(lang, 'after_vat')} value={SAR(price.unitGross)} strong tid="last-after" />
        <PosStatTile label={deskText(lang, 'line_total')} value={SAR(price.total)} tid="last-total" />
      </div>
    </section>
  )
}
