import { Plus, Trash2 } from 'lucide-react'
import { AmountInput } from '../../foundation/kit/AmountInput'
import { iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { type InvoiceLine, newInvoiceLine } from '../../foundation/tax/invoiceMaths'
import { useLanguage } from '../../foundation/text/language'

interface DebitLinesProps {
  lines: InvoiceLine[]
  onChange: (lines: InvoiceLine[]) => void
}

/** What is charged beyond the invoice. */
export function DebitLines({ lines, onChange }: DebitLinesProps) {
  const { t } = useLanguage()
  const change = (id: string, changes: Partial<InvoiceLine>) =>
    onChange(lines.map(line => (line.id === id ? { ...line, ...changes } : line)))
  return (
    <div className="mb-5 grid gap-2">
      {lines.map((line, at) => (
        <div
          key={line.id}
          className="grid grid-cols-[1fr_1fr_2rem] items-center gap-2 sm:grid-cols-[1fr_6rem_9rem_2rem]"
        >
          <input
            data-testid={`note-line-${at}-description`}
            aria-label={t('description')}
            placeholder={t('description')}
            value={line.description}
            onChange={({ target }) => change(line.id, { description: target.value })}
            className={`${inputCls} max-sm:col-span-3`}
          />
          <AmountInput
            data-testid={`note-line-${at}-qty`}
            aria-label={t('qty')}
            value={line.qty}
            onText={qty => change(line.id, { qty })}
          />
          <AmountInput
            data-testid={`note-line-${at}-price`}
            aria-label={t('unit_price')}
            value={line.unit_price}
            onText={unit_price => change(line.id, { unit_price })}
          />
          <button
            type="button"
            aria-label={t('delete')}
            onClick={() => onChange(lines.filter(({ id }) => id !== line.id))}
            className={iconBtnCls}
          >
            <Trash2 aria-hidden className="size-4" />
          </button>
        </div>
      ))}
      <button
        type="button"
        data-testid="note-add-line"
        onClick={() => onChange([...lines, newInvoiceLine()])}
        className={`${secondaryBtnCls} justify-self-start`}
      >
        <Plus aria-hidden className="size-4" />
        {t('add_extra_item')}
      </button>
    </div>
  )
}
