import { useState } from 'react'
import type { SerialUnit } from '../../foundation/backend/schema'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { Notice } from '../../foundation/kit/notices/Notice'
import { inputCls } from '../../foundation/kit/theme'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { findScanned } from '../devices/scanText'
import { useScanner } from '../devices/useScanner'
import type { SaleItem } from '../offlineOutbox/cart'
import { POS_TOUCH_BUTTON } from '../pieces/tiles'
import { cartText } from './texts'

const MAX_UNITS = 80

export type OfferedUnit = Pick<SerialUnit, 'id' | 'item_code' | 'serial_no' | 'status' | 'warranty_months'>

interface SerialPickerDialogProps {
  item: Pick<SaleItem, 'code' | 'name'>
  /** Those of all items. */
  serials: readonly OfferedUnit[]
  /** The serial numbers that the cart holds already. */
  taken: readonly string[]
  onPick: (unit: OfferedUnit) => void
  onSkip: () => void
  onClose: () => void
}

/** Asks which unit of an item is being sold. It is chosen by a scan, by its number or from the list. */
export function SerialPickerDialog({ item, serials, taken, onPick, onSkip, onClose }: SerialPickerDialogProps) {
  const { lang } = useLanguage()
  const [text, setText] = useState('')

  const offered = serials.filter(
    ({ item_code, status, serial_no }) =>
      item_code === item.code && status === 'in_stock' && !taken.includes(serial_no),
  )
  const matching = (search: string) => {
    const wanted = search.trim().toLowerCase()
    return offered.filter(({ serial_no }) => serial_no.toLowerCase().includes(wanted))
  }
  const found = matching(text)

  function enter(number: string) {
    const wanted = number.trim().toLowerCase()
    const near = matching(number)
    const unit = near.find(({ serial_no }) => serial_no.toLowerCase() === wanted)
    if (unit) onPick(unit)
    else if (wanted && near.length === 1) onPick(near[0])
    else setText(number)
  }

  useScanner(scanned => enter(findScanned(scanned, number => matching(number).at(0)).code))

  return (
    <Modal
      open
      title={
        <>
          {cartText(lang, 'pick_serial')} — <bdi>{item.name}</bdi>
        </>
      }
      onClose={onClose}
    >
      <div data-testid="pos-serials" className="grid gap-3">
        <input
          data-testid="serial-search"
          // biome-ignore lint/a11y/noAutofocus: the number is scanned or typed next
          autoFocus
          autoComplete="off"
          dir="ltr"
          aria-label={cartText(lang, 'serial_hint')}
          placeholder={cartText(lang, 'serial_hint')}
          value={text}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={event => {
            if (event.key !== 'Enter') return
            event.preventDefault()
            enter(text)
          }}
          className={`${inputCls} min-h-12 text-base!`}
        />
        {offered.length === 0 ? (
          <Notice tone="warn">{cartText(lang, 'no_serials')}</Notice>
        ) : (
          <div className="grid max-h-72 gap-2 overflow-y-auto overscroll-contain">
            {found.length === 0 && <EmptyNote text={cartText(lang, 'no_such_serial')} />}
            {found.slice(0, MAX_UNITS).map(unit => (
              <button
                key={unit.id}
                type="button"
                data-testid={`serial-${unit.serial_no}`}
                onClick={() => onPick(unit)}
                className="flex min-h-12 cursor-pointer items-center justify-between gap-3 rounded-lg border border-slate-200 px-3 text-start hover:border-brand active:bg-brand-soft"
              >
                <bdi dir="ltr" className="min-w-0 break-all font-bold">
                  {unit.serial_no}
                </bdi>
                {unit.warranty_months !== null && (
                  <span className="shrink-0 text-slate-600 text-sm">
                    {cartText(lang, 'warranty')} {fillCounts(cartText(lang, 'months'), { n: unit.warranty_months })}
                  </span>
                )}
              </button>
            ))}
          </div>
        )}
        <button
          type="button"
          data-testid="serial-skip"
          onClick={onSkip}
          className={`${POS_TOUCH_BUTTON} border border-slate-300 bg-white text-slate-700 hover:bg-slate-50`}
        >
          {cartText(lang, 'without_serial')}
        </button>
      </div>
    </Modal>
  )
}
