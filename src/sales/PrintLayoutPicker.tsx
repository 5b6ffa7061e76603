/*
 * Renders a select of the layouts that the caller allows and reports the one picked; it keeps no
 * state, so the caller must pass the new value back.
 */
import { inputCls } from '../foundation/kit/theme'
import { PRINT_LAYOUTS, type PrintLayout } from '../foundation/tax/printLayouts'
import type { Lang } from '../foundation/text/language'
import { salesText } from './texts'

interface PrintLayoutPickerProps {
  /** What is printed; names the field in tests. */
  doc: string
  value: PrintLayout
  /**
   * Also sets the order of the options; value should be among them.
   */
  allowed: readonly PrintLayout[]
  onChange: (layout: PrintLayout) => void
  lang?: Lang
  className?: string
}

/** The print layouts that a document can have. */
export function PrintLayoutPicker({
  doc,
  value,
  allowed,
  onChange,
  lang = 'ar',
  className = '',
}: PrintLayoutPickerProps) {
  // A select reports plain text, so the layout is looked up among the allowed ones; text that
  // matches none reports the current value again.
  return (
    <select
      data-testid={`layout-${doc}`}
      aria-label={salesText(lang, 'print_layout')}
      value={value}
      onChange={({ target }) => onChange(allowed.find(layout => layout === target.value) ?? value)}
      className={`${inputCls} w-auto! ${className}`}
    >
      {allowed.map(layout => (
        <option key={layout} value={layout}>
          {PRINT_LAYOUTS[layout][lang]}
        </option>
      ))}
    </select>
  )
}
