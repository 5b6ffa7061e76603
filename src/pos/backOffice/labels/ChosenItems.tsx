import { X } from 'lucide-react'
import type { InventoryItem } from '../../../foundation/backend/schema'
import { AmountInput } from '../../../foundation/kit/AmountInput'
import { EmptyNote } from '../../../foundation/kit/EmptyNote'
import { iconBtnCls, inputCls } from '../../../foundation/kit/theme'
import { fillTemplate } from '../../../foundation/text/fillTemplate'
import { useLanguage } from '../../../foundation/text/language'
import { barcodeFormat } from '../../devices/barcodes'
import { type LabelLine, validateLabelJob } from '../../devices/labels'
import { labelPanelText } from './texts'

interface ChosenItemsProps {
  lines: (LabelLine & { item: InventoryItem })[]
  onCount: (itemId: string, count: string) => void
  onRemove: (itemId: string) => void
}

/** How many labels each item gets. */
export function ChosenItems({ lines, onCount, onRemove }: ChosenItemsProps) {
  const { lang } = useLanguage()
  if (lines.length === 0) return <EmptyNote text={labelPanelText(lang, 'none_chosen')} />
  return (
    <ul data-testid="label-rows" className="max-h-96 divide-y divide-slate-100 overflow-y-auto">
      {lines.map(({ item, qty }) => (
        <li key={item.id} data-testid="label-row" className="flex items-center gap-2 py-2 text-sm">
          <span className="min-w-0 grow break-words text-slate-900">
            <bdi>{item.name}</bdi>
            {!barcodeFormat(item.barcode) && ' ⚠'}
          </span>
          <AmountInput
            value={qty}
            onText={count => onCount(item.id, count)}
            data-testid="label-qty"
            inputMode="numeric"
            aria-label={fillTemplate(labelPanelText(lang, 'count_of'), { name: item.name })}
            aria-invalid={validateLabelJob([{ item, qty }], { allowGenerate: true }).length > 0}
            className={`${inputCls} w-20! shrink-0`}
          />
          <button
            type="button"
            aria-label={fillTemplate(labelPanelText(lang, 'remove'), { name: item.name })}
            onClick={() => onRemove(item.id)}
            className={iconBtnCls}
          >
            <X aria-hidden className="size-4" />
          </button>
        </li>
      ))}
    </ul>
  )
}
