/*
 * Draws the amount field for one line of a label job and passes each typed text, with the item's
 * id, to the parent, which holds the count.
 */
import type { InventoryItem } from '../backend/schema'
import { AmountInput } from '../forms/AmountInput'
import { inputCls } from '../kit/theme'
import { fillTemplate } from '../text/fillTemplate'
import { useLanguage } from '../text/language'
import { type LabelLine, validateLabelJob } from './labels'
import { labelText } from './labelTexts'

interface LabelCountFieldProps {
  /**
   * The whole InventoryItem is asked for because onCount needs its id, which a LabelLine alone
   * doesn't carry.
   */
  line: LabelLine & { item: InventoryItem }
  onCount: (itemId: string, count: string) => void
  testId: string
}

/** How many labels an item gets. */
export function LabelCountField({ line, onCount, testId }: LabelCountFieldProps) {
  const { lang } = useLanguage()
  const { item, qty } = line
  // With allowGenerate a missing barcode doesn't mark the count as wrong, while 2.5 or an empty
  // text does.
  return (
    <AmountInput
      value={qty}
      onText={count => onCount(item.id, count)}
      data-testid={testId}
      inputMode="numeric"
      aria-label={fillTemplate(labelText(lang, 'count_of'), { name: item.name })}
      aria-invalid={validateLabelJob([line], { allowGenerate: true }).length > 0}
      className={`${inputCls} w-20! shrink-0`}
    />
  )
}
