import { useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import { ChoiceSelect } from '../../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { Form } from '../../../foundation/forms/Form'
import { DateInput } from '../../../foundation/forms/fields'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { Modal } from '../../../foundation/kit/Modal'
import { inputCls } from '../../../foundation/kit/theme'
import { showToast } from '../../../foundation/kit/toasts'
import { todayISO } from '../../../foundation/text/dates'
import { useLanguage } from '../../../foundation/text/language'
import { num } from '../../../foundation/text/numbers'
import { useEntryId } from '../../useEntryId'
import { EXPENSE_PAY_METHODS, PLATFORM_EXPENSE_CATEGORIES } from '../expenseCategories'
import { booksChanged, ownerAudit } from '../useBooks'
import { AmountWithVat, isSpent } from './AmountWithVat'
import { expenseText } from './texts'

const newRecurring = () => ({
  ...{ name: '', category: 'cloud' as keyof typeof PLATFORM_EXPENSE_CATEGORIES, vendor: '', amount: '', vat: '' },
  ...{ day: '1', start: todayISO(), pay_method: 'bank_transfer' as keyof typeof EXPENSE_PAY_METHODS },
})

/** Something that the operator pays every month. */
export function RecurringExpenseForm({ onClose }: { onClose: () => void }) {
  const { lang } = useLanguage()
  const [draft, setDraft] = useState(newRecurring)
  const idOf = useEntryId()
  const change = (changes: Partial<typeof draft>) => setDraft(before => ({ ...before, ...changes }))

  async function save() {
    const { name, category, vendor, amount, vat, day, start, pay_method } = draft
    const { error } = await supabase.from('platform_recurring_expenses').upsert(
      {
        ...{ id: idOf(draft), name: name.trim(), category, vendor: vendor.trim() || null, pay_method },
        ...{ amount: num(amount), vat_amount: num(vat), day_of_month: num(day), start_date: start },
      },
      { onConflict: 'id', ignoreDuplicates: true },
    )
    if (error) {
      tellFailure(error)
      return false
    }
    ownerAudit('recurring_add', name.trim(), { amount: num(amount) })
    showToast(expenseText(lang, 'recurring_saved'), 'success')
    booksChanged()
  }

  return (
    <Modal open size="sheet" testId="tpl-drawer" title={expenseText(lang, 'recurring_title')} onClose={onClose}>
      <Form
        id="tf"
        recordName={null}
        check={() => (isSpent(draft) ? null : expenseText(lang, 'vat_within_amount'))}
        onSave={save}
      >
        <FieldLabel label={expenseText(lang, 'name')}>
          <input
            required
            dir="auto"
            data-testid="tf-name"
            value={draft.name}
            onChange={({ target }) => change({ name: target.value })}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={expenseText(lang, 'category')}>
          <ChoiceSelect
            data-testid="tf-category"
            choices={PLATFORM_EXPENSE_CATEGORIES}
            value={draft.category}
            onChoose={category => change({ category })}
          />
        </FieldLabel>
        <FieldLabel label={expenseText(lang, 'vendor')}>
          <input
            dir="auto"
            value={draft.vendor}
            onChange={({ target }) => change({ vendor: target.value })}
            className={inputCls}
          />
        </FieldLabel>
        <AmountWithVat
          id="tf"
          label={expenseText(lang, 'monthly_amount')}
          date={draft.start}
          amount={draft.amount}
          vat={draft.vat}
          onChange={change}
        />
        <FieldLabel label={expenseText(lang, 'day_of_month')}>
          <input
            required
            type="number"
            min={1}
            max={28}
            data-testid="tf-day"
            value={draft.day}
            onChange={({ target }) => change({ day: target.value })}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={expenseText(lang, 'starts')}>
          <DateInput
            required
            data-testid="tf-start"
            value={draft.start}
            onChange={({ target }) => change({ start: target.value })}
          />
        </FieldLabel>
        <FieldLabel label={expenseText(lang, 'method')}>
          <ChoiceSelect
            choices={EXPENSE_PAY_METHODS}
            value={draft.pay_method}
            onChoose={pay_method => change({ pay_method })}
          />
        </FieldLabel>
      </Form>
    </Modal>
  )
}
