import { Trash2 } from 'lucide-react'
import { type RefObject, useLayoutEffect, useRef } from 'react'
import { StepButton } from '../../foundation/forms/StepButton'
import { OneLine } from '../../foundation/kit/OneLine'
import { tableCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatAmount, formatInt } from '../../foundation/text/numbers'
import type { PosCartLine } from '../offlineOutbox/cart'
import { priceOfLine } from './priceOfLine'
import { deskText } from './texts'

/** Each row is laid out by itself, and only while it is in view: a cart can hold hundreds. */
const rowCls =
  'grid grid-cols-[minmax(0,1fr)_4rem_6rem_3.5rem] items-center ' +
  'sm:grid-cols-[minmax(0,1fr)_4.5rem_6.5rem_5.5rem_6.5rem_3.5rem]'

interface DeskLinesProps {
  lines: readonly PosCartLine[]
  selId: string
  onSelect: (id: string) => void
  onRemove: (line: PosCartLine) => void
}

/** The cart as a table. */
export function DeskLines({ lines, selId, onSelect, onRemove }: DeskLinesProps) {
  const { lang } = useLanguage()
  const selected = useRef<HTMLTableRowElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the line that was just scanned comes into view
  useLayoutEffect(() => void selected.current?.scrollIntoView({ block: 'nearest' }), [selId, lines])

  return (
    <div
      data-testid="cashier-lines"
      className="min-h-40 grow overflow-y-auto contain-content overscroll-contain rounded-xl border border-slate-200 bg-white max-lg:max-h-[45dvh]"
    >
      <table className="block text-sm">
        <thead className="sticky top-0 z-1 block bg-slate-50 text-slate-600 text-xs shadow-xs">
          <tr className={rowCls}>
            <th className={`${tableCls.heading} text-start`}>{deskText(lang, 'item')}</th>
            <th className={`${tableCls.heading} ${tableCls.number}`}>{deskText(lang, 'qty')}</th>
            <th className={`${tableCls.heading} ${tableCls.number} max-sm:hidden`}>{deskText(lang, 'net')}</th>
            <th className={`${tableCls.heading} ${tableCls.number} max-sm:hidden`}>{deskText(lang, 'vat')}</th>
            <th className={`${tableCls.heading} ${tableCls.number}`}>{deskText(lang, 'total')}</th>
            <th aria-label={deskText(lang, 'remove')} />
          </tr>
        </thead>
        <tbody className="block divide-y divide-slate-100">
          {lines.length === 0 && (
            <tr className="block">
              <td colSpan={6} className="block px-3 py-10 text-center text-slate-600">
                {deskText(lang, 'no_items')}
              </td>
            </tr>
          )}
          {lines.map(line => (
            <DeskLine
              key={line.id}
              ref={line.id === selId ? selected : undefined}
              line={line}
              isSelected={line.id === selId}
              onSelect={onSelect}
              onRemove={onRemove}
            />
          ))}
        </tbody>
      </table>
    </div>
  )
}

interface DeskLineProps extends Pick<DeskLinesProps, 'onSelect' | 'onRemove'> {
  line: PosCartLine
  isSelected: boolean
  ref?: RefObject<HTMLTableRowElement | null>
}

function DeskLine({ line, isSelected, ref, onSelect, onRemove }: DeskLineProps) {
  const { lang } = useLanguage()
  const { net, vat, total } = priceOfLine(line)
  const figure = `${tableCls.cell} ${tableCls.number}`
  return (
    <tr
      ref={ref}
      data-testid="cashier-line"
      onClick={() => onSelect(line.id)}
      className={`${rowCls} scroll-mt-9 cursor-pointer [contain-intrinsic-height:auto_2.75rem] [content-visibility:auto] ${isSelected ? 'bg-brand-soft' : 'hover:bg-slate-50'}`}
    >
      <td className="min-w-0 px-3">
        <button
          type="button"
          aria-pressed={isSelected}
          className="block min-h-11 w-full cursor-pointer py-2 text-start text-slate-900"
        >
          <OneLine text={line.description} className="font-semibold" />
          {line.serial_no && <OneLine text={ltr(line.serial_no)} className="text-slate-600 text-xs" />}
        </button>
      </td>
      <td className={`${figure} font-semibold`}>{formatInt(line.qty)}</td>
      <td className={`${figure} max-sm:hidden`}>{formatAmount(net)}</td>
      <td className={`${figure} max-sm:hidden`}>{formatAmount(vat)}</td>
      <td className={`${figure} font-semibold`}>{formatAmount(total)}</td>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: keys press the button, and a line that is gone isn’t selected */}
      <td className="pe-2" onClick={event => event.stopPropagation()}>
        <StepButton
          name={deskText(lang, 'remove')}
          onStep={() => onRemove(line)}
          look="grid size-11 cursor-pointer place-content-center rounded-lg text-slate-500 hover:bg-rose-50 hover:text-rose-700"
        >
          <Trash2 aria-hidden className="size-5" />
        </StepButton>
      </td>
    </tr>
  )
}
