import { Trash2 } from 'lucide-react'
import { memo, useRef } from 'react'
import { AmountInput } from '../../foundation/kit/AmountInput'
import { SuggestInput } from '../../foundation/kit/SuggestInput'
import { iconBtnCls, inputCls } from '../../foundation/kit/theme'
import { lineNet, type VatCategory, vatCategory } from '../../foundation/tax/invoiceMaths'
import { useLanguage } from '../../foundation/text/language'
import { formatMoney } from '../../foundation/text/numbers'
import { salesText } from '../texts'
import { DiscountInput } from './DiscountInput'
import { type DraftLine, vatFields } from './draft'
import { type InvoiceEditor, lineFieldName } from './invoiceEditor'

interface InvoiceLineRowProps {
  line: DraftLine
  at: number
  /** Blank lines aren't saved, so nothing is missing in them. */
  required: boolean
  hasSerials: boolean
  only: boolean
  currency: string
  editor: InvoiceEditor
}

const VAT_OPTIONS: [VatCategory, string][] = [
  ['S', 'vat_15'],
  ['Z', 'vat_cat_z'],
  ['E', 'vat_cat_e'],
  ['O', 'vat_cat_o'],
]

const fieldCls = `${inputCls} px-2! py-1.5!`
const cellCls =
  'p-1 align-top @max-3xl:p-0 @max-3xl:before:mb-1 @max-3xl:before:block @max-3xl:before:text-xs @max-3xl:before:text-slate-500 @max-3xl:before:content-[attr(data-label)]'

/** A line of the form. An invoice can have hundreds, so only the one that changed is drawn again. */
export const InvoiceLineRow = memo(function InvoiceLineRow(props: InvoiceLineRowProps) {
  const { line, at, required, hasSerials, only, currency, editor } = props
  const { t, lang } = useLanguage()
  const before = useRef(line)
  const testId = `inv-line-${at}`
  const change = (changes: Partial<DraftLine>) => editor.changeLine(line.id, changes)

  return (
    <tr className="@max-3xl:relative @max-3xl:grid @max-3xl:grid-cols-2 @max-3xl:gap-3 @max-3xl:rounded-xl @max-3xl:border @max-3xl:border-slate-200 @max-3xl:p-3">
      <td data-label={t('item_code')} className={`${cellCls} @max-3xl:col-span-2 @max-3xl:pe-10!`}>
        <SuggestInput
          name={lineFieldName(line.id, 'item_code')}
          data-testid={`${testId}-code`}
          aria-label={t('item_code')}
          dir="ltr"
          takesFirst
          value={line.item_code}
          suggest={editor.suggestItems}
          onFocus={() => {
            before.current = line
          }}
          onText={(text, chosen) => editor.enterItem(before.current, text, chosen)}
          onBlur={() => editor.leaveItem(line)}
          className={fieldCls}
        />
        {hasSerials && (
          <input
            name={lineFieldName(line.id, 'serial_no')}
            data-testid={`serial-${line.id}`}
            aria-label={salesText(lang, 'serial_numbers')}
            dir="ltr"
            placeholder="SN1, SN2 …"
            autoComplete="off"
            value={line.serial_no ?? ''}
            onChange={({ target }) => change({ serial_no: target.value })}
            className={`${fieldCls} mt-1 text-xs!`}
          />
        )}
      </td>
      <td data-label={t('description')} className={`${cellCls} @max-3xl:col-span-2`}>
        <input
          name={lineFieldName(line.id, 'description')}
          data-testid={`${testId}-description`}
          aria-label={t('description')}
          required={required}
          autoComplete="off"
          value={line.description}
          onChange={({ target }) => change({ description: target.value })}
          className={fieldCls}
        />
      </td>
      <td data-label={t('qty')} className={cellCls}>
        <AmountInput
          name={lineFieldName(line.id, 'qty')}
          data-testid={`${testId}-qty`}
          aria-label={t('qty')}
          value={line.qty}
          onText={qty => change({ qty })}
          className={fieldCls}
        />
      </td>
      <td data-label={t('unit_price')} className={cellCls}>
        <AmountInput
          name={lineFieldName(line.id, 'unit_price')}
          data-testid={`${testId}-price`}
          aria-label={t('unit_price')}
          value={line.unit_price}
          onText={unit_price => change({ unit_price })}
          className={fieldCls}
        />
      </td>
      <td data-label={t('discount')} className={cellCls}>
        <DiscountInput
          name={lineFieldName(line.id, '')}
          {...{ testId, currency }}
          type={line.discount_type}
          value={line.discount_value}
          onChange={change}
          className={fieldCls}
        />
      </td>
      <td data-label={t('tax_rate')} className={cellCls}>
        <select
          name={lineFieldName(line.id, 'vat_category')}
          data-testid={`${testId}-vat`}
          aria-label={t('tax_rate')}
          value={vatCategory(line)}
          onChange={({ target }) => change(vatFields(target.value))}
          className={`${fieldCls} text-ellipsis`}
        >
          {VAT_OPTIONS.map(([category, label]) => (
            <option key={category} value={category}>
              {t(label)}
            </option>
          ))}
        </select>
      </td>
      <td
        data-label={t('line_total')}
        data-testid={`${testId}-total`}
        className={`${cellCls} whitespace-nowrap text-right font-medium @3xl:pt-3! @max-3xl:col-span-2 @max-3xl:flex @max-3xl:justify-between`}
      >
        {formatMoney(lineNet(line), currency)}
      </td>
      <td className="p-1 @max-3xl:absolute @max-3xl:end-2 @max-3xl:top-2 @max-3xl:p-0">
        <button
          type="button"
          data-testid={`${testId}-remove`}
          aria-label={t('delete')}
          disabled={only}
          onClick={() => editor.removeLine(line.id)}
          className={iconBtnCls}
        >
          <Trash2 aria-hidden className="size-4" />
        </button>
      </td>
    </tr>
  )
})
