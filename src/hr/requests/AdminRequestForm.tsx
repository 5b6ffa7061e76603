import { useMemo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { InventoryItem, NewRow } from '../../foundation/backend/schema'
import { tenantContext } from '../../foundation/backend/tenantContext'
import {
  REQUEST_KINDS_BY_DEPARTMENT,
  type RequestField,
  requestKind,
} from '../../foundation/collaboration/requestKinds'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { LinesField } from '../../foundation/forms/LinesField'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { typeLabel } from '../../foundation/reference/requestTypes'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { ItemLineFields } from '../../inventory/ItemLineFields'
import { type Items, itemField } from '../../inventory/itemSearch'
import { newRequestDraft, newWantedLine, type RequestDraft, requestRecord } from './requestRecord'

const DEPARTMENTS = ['hr', 'warehouse', 'finance'] as const

export interface AdminRequestFormProps {
  /** Who asks; null for the owner. */
  requester: { id: string; name: string; job_title?: string | null } | null
  /** What is asked for here always goes to this department. */
  forcedDepartment?: RequestDraft['department']
  inventory?: Items
  initialType?: string | null
  onSave: (request: NewRow<'hr_requests'>) => unknown
}

const NO_ITEMS: InventoryItem[] = []

/** Asks a department for something: an advance, a leave, material, a purchase. */
export function AdminRequestForm(props: AdminRequestFormProps) {
  const { requester, forcedDepartment, inventory = NO_ITEMS, initialType, onSave } = props
  const { t, lang } = useLanguage()
  const [draft, setDraft] = useState(() => newRequestDraft(forcedDepartment, initialType))
  /** It is filed once however often it is sent. */
  const [id] = useState(uid)
  const draftButton = useRef<HTMLButtonElement>(null)
  const status = useRef<'draft' | 'pending_dept'>('pending_dept')
  const [complete, setComplete] = useState(true)

  const { type } = draft
  const { lines, fields = [] } = requestKind(type)
  const items = useMemo(() => itemField(inventory), [inventory])
  const change = (changes: Partial<RequestDraft>) => setDraft(current => ({ ...current, ...changes }))
  const fieldOf = ({ key, label, is, choices }: RequestField) => {
    const bound = {
      'data-testid': `rq-${key.replaceAll('_', '-')}`,
      value: draft.fields[key] ?? '',
      onChange: ({ target }: { target: { value: string } }) =>
        setDraft(current => ({ ...current, fields: { ...current.fields, [key]: target.value } })),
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
    <Form
      id="rq"
      recordName={typeLabel(t, type)}
      saveLabel={t('submit_request')}
      onSubmitCapture={({ nativeEvent }) => {
        const asDraft = nativeEvent instanceof SubmitEvent && nativeEvent.submitter === draftButton.current
        status.current = asDraft ? 'draft' : 'pending_dept'
        // What isn't sent yet can lack what it needs.
        flushSync(() => setComplete(!asDraft))
      }}
      onSave={() => {
        const withMeta = tenantContext.get().p4c === true
        return onSave({ id, ...requestRecord(draft, { status: status.current, requester, inventory, withMeta }, t) })
      }}
      alsoSends={
        <button ref={draftButton} type="submit" data-testid="rq-draft" className={secondaryBtnCls}>
          {t('rq_save_draft')}
        </button>
      }
    >
      <div className={PAIR}>
        {!forcedDepartment && (
          <FieldLabel label={t('request_department')}>
            <select
              data-testid="rq-department"
              value={draft.department}
              onChange={({ target }) => {
                const department = DEPARTMENTS.find(one => one === target.value) ?? 'hr'
                change({ department, type: REQUEST_KINDS_BY_DEPARTMENT[department][0] })
              }}
              className={inputCls}
            >
              {DEPARTMENTS.map(one => (
                <option key={one} value={one}>
                  {t(`dept_${one}`)}
                </option>
              ))}
            </select>
          </FieldLabel>
        )}
        <FieldLabel label={t('request_type')} className={forcedDepartment ? 'col-span-full' : ''}>
          <select
            data-testid="rq-type"
            value={type}
            onChange={({ target }) =>
              change({ type: REQUEST_KINDS_BY_DEPARTMENT[draft.department].find(one => one === target.value) ?? type })
            }
            className={inputCls}
          >
            {REQUEST_KINDS_BY_DEPARTMENT[draft.department].map(kind => (
              <option key={kind} value={kind}>
                {typeLabel(t, kind)}
              </option>
            ))}
          </select>
        </FieldLabel>
      </div>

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
            ...{ key: 'items', label: t('select_material_items'), addLabel: t('add_extra_item') },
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
              ...{ description: t('description'), qty: t('qty') },
              ...{ price: t('est_unit_price'), add: t('add_purchase_line') },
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
            items={NO_ITEMS}
            takes={() => ({})}
            labels={{ description: t('description'), qty: t('qty'), add: t('add_line') }}
            testId={field => `rq-supply-${field}`}
            addTestId="rq-supply-add"
          />
        </fieldset>
      )}
      <FieldLabel label={t('request_details')}>
        <textarea
          rows={3}
          data-testid="rq-details"
          value={draft.details}
          onChange={({ target }) => change({ details: target.value })}
          className={inputCls}
        />
      </FieldLabel>
    </Form>
  )
}

const PAIR = 'grid gap-x-4 sm:grid-cols-2'
const LEGEND = 'mb-1.5 font-medium text-slate-600 text-sm'
