import { useMemo } from 'react'
import { type RequestField, requestKind } from '../../foundation/collaboration/requestKinds'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { DateInput } from '../../foundation/forms/fields'
import { inputCls } from '../../foundation/kit/theme'
import { LinesField } from '../../foundation/lists/crud/LinesField'
import { useLanguage } from '../../foundation/text/language'
import { ItemLineFields } from '../../inventory/ItemLineFields'
import { type Items, itemField } from '../../inventory/itemSearch'
import { newWantedLine, type RequestDraft } from './requestRecord'

const PAIR = 'grid gap-x-4 sm:grid-cols-2'
const LEGEND = 'mb-1.5 font-medium text-slate-600 text-sm'

interface RequestKindFieldsProps {
  draft: RequestDraft
  onChange: (change: (draft: RequestDraft) => RequestDraft) => void
  inventory: Items
  /** What is sent now has to name everything. */
  complete: boolean
}

/** What a kind of request asks for: an amount, days, goods, fields of its own. */
export function RequestKindFields({ draft, onChange, inventory, complete }: RequestKindFieldsProps) {
  const { t, lang } = useLanguage()
  const { type } = draft
  const { lines, fields = [] } = requestKind(type)
  const items = useMemo(() => itemField(inventory), [inventory])
  const change = (changes: Partial<RequestDraft>) => onChange(current => ({ ...current, ...changes }))
  const fieldOf = ({ key, label, is, choices }: RequestField) => {
    const bound = {
      'data-testid': `rq-${key.replaceAll('_', '-')}`,
      value: draft.fields[key] ?? '',
      onChange: ({ target }: { target: { value: string } }) =>
        onChange(current => ({ ...current, fields: { ...current.fields, [key]: target.value } })),
    }
    return (
      <FieldLabel key={key} label={t(label)}>
        {choices ? (
          <select {...bound} className={inputCls}>
            {Object.entries(choices.words).map(([value, name]) => (
              <option key={value} value={value}>
                {t(name)}
              </option>
            ))}
          </select>
        ) : is === 'date' ? (
          <DateInput {...bound} />
        ) : (
          <input {...bound} dir={is === 'latin' ? 'ltr' : undefined} className={inputCls} />
        )}
      </FieldLabel>
    )
  }
  const day = (field: 'date_from' | 'date_to', label: 'leave_from' | 'leave_to') => (
    <FieldLabel label={t(label)}>
      <DateInput
        required={complete}
        data-testid={`rq-${field.replaceAll('_', '-')}`}
        value={draft[field]}
        onChange={({ target }) => change({ [field]: target.value })}
      />
    </FieldLabel>
  )

  return (
    <>
      {type === 'advance' && (
        <FieldLabel label={t('advance_amount')}>
          <AmountInput
            required={complete}
            data-testid="rq-amount"
            value={draft.amount}
            onText={amount => change({ amount })}
          />
        </FieldLabel>
      )}
      {type === 'leave' && (
        <div className={PAIR}>
          {day('date_from', 'leave_from')}
          {day('date_to', 'leave_to')}
        </div>
      )}
      {fields.length > 0 && <div className={fields.length > 1 ? PAIR : ''}>{fields.map(fieldOf)}</div>}
      {lines === 'stock' && (
        <LinesField
          field={{
            key: 'items',
            label: t('select_material_items'),
            addLabel: t('add_extra_item'),
            cols: [
              { key: 'item_code', label: t('item'), ...items },
              { key: 'qty', label: t('qty'), type: 'number', default: '1' },
            ],
          }}
          value={draft.materials}
          onChange={materials => change({ materials })}
          lang={lang}
        />
      )}
      {lines === 'purchases' && (
        <fieldset className="mb-4 min-w-0">
          <legend className={LEGEND}>{t('select_items_for_note')}</legend>
          <ItemLineFields
            lines={draft.purchases}
            onChange={purchases => change({ purchases })}
            newLine={newWantedLine}
            items={inventory}
            takes={item => (item ? { unit_price: item.cost_price ?? '' } : {})}
            labels={{
              description: t('description'),
              qty: t('qty'),
              price: t('est_unit_price'),
              add: t('add_purchase_line'),
            }}
            testId={(field, at) => `rq-purchase-${field}-${at}`}
            addTestId="rq-purchase-add"
          />
        </fieldset>
      )}
      {lines === 'supplies' && (
        <fieldset data-testid="rq-supply" className="mb-4 min-w-0">
          <legend className={LEGEND}>{t('rq_supply_items')}</legend>
          <ItemLineFields
            lines={draft.supplies}
            onChange={supplies => change({ supplies })}
            newLine={newWantedLine}
            items={[]}
            takes={() => ({})}
            labels={{ description: t('description'), qty: t('qty'), add: t('add_line') }}
            testId={field => `rq-supply-${field}`}
            addTestId="rq-supply-add"
          />
        </fieldset>
      )}
    </>
  )
}
