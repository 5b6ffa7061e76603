/*
 * Lists the chosen items with a field for the number of labels and a button to remove each. It
 * keeps no state: changes go up by the item's id, and the new lines come back as props.
 */
import { X } from 'lucide-react'
import type { InventoryItem } from '../../../foundation/backend/schema'
import { barcodeFormat } from '../../../foundation/barcodes/barcodes'
import { LabelCountField } from '../../../foundation/barcodes/LabelCountField'
import type { LabelLine } from '../../../foundation/barcodes/labels'
import { EmptyNote } from '../../../foundation/kit/notices/EmptyNote'
import { iconBtnCls } from '../../../foundation/kit/theme'
import { fillTemplate } from '../../../foundation/text/fillTemplate'
import { useLanguage } from '../../../foundation/text/language'
import { labelPanelText } from './texts'

interface ChosenItemsProps {
  /**
   * The full inventory item is asked for because its id serves as row key and as the argument of
   * both callbacks, so no item may occur twice.
   */
  lines: (LabelLine & { item: InventoryItem })[]
  /**
   * The count goes up as text, leaving it to the owner of the lines to judge it.
   */
  onCount: (itemId: string, count: string) => void
  onRemove: (itemId: string) => void
}

/** How many labels each item gets. */
export function ChosenItems({ lines, onCount, onRemove }: ChosenItemsProps) {
  const { lang } = useLanguage()
  // An empty list would say nothing, so a note takes its place.
  if (lines.length === 0) return <EmptyNote text={labelPanelText(lang, 'none_chosen')} />
  return (
    <ul data-testid="label-rows" className="max-h-96 divide-y divide-slate-100 overflow-y-auto">
      {lines.map(line => (
        <li key={line.item.id} data-testid="label-row" className="flex items-center gap-2 py-2 text-sm">
          <span className="min-w-0 grow break-words text-slate-900">
            <bdi>{line.item.name}</bdi>
            {!barcodeFormat(line.item.barcode) && ' ⚠'}
          </span>
          <LabelCountField line={line} onCount={onCount} testId="label-qty" />
          <button
            type="button"
            aria-label={fillTemplate(labelPanelText(lang, 'remove'), { name: line.item.name })}
            onClick={() => onRemove(line.item.id)}
            className={iconBtnCls}
          >
            <X aria-hidden className="size-4" />
          </button>
        </li>
      ))}
    </ul>
  )
}
