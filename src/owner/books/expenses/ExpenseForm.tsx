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

const newExpense = () => ({
  ...{ date: todayISO(), category: 'cloud' as keyof typeof PLATFORM_EXPENSE_CATEGORIES, vendor: '', description: '' },
  ...{
    amount: '',
    vat: '',
    pay_method: 'bank_transfer' as keyof typeof EXPENSE_PAY_METHODS,
    ref: '',
    bank_account: '',
  },
})

/** Something that the operator paid. */
export function ExpenseForm({ onClose }: { onClose: () => void }) {
  const { lang } = useLanguage()
  const [draft, setDraft] = useState(newExpense)
  const idOf = useEntryId()
  const change = (changes: Partial<typeof draft>) => setDraft(before => ({ ...before, ...changes }))

  async function save() {
    const { amount, vat, date, category, pay_method } = draft
    const money = { amount: num(amount), vat_amount: num(vat) }
    const texts = (['vendor', 'description', 'ref', 'bank_account'] as const).map(key => [
      key,
      draft[key].trim() || null,
    ])
    const { error } = await supabase
      .from('platform_expenses')
      .upsert(
        { id: idOf(draft), date, category, pay_method, ...money, ...Object.fromEntries(texts) },
        { onConflict: 'id', ignoreDuplicates: true },
      )
    if (error) {
      tellFailure(error)
      return false
    }
    ownerAudit('expense_add', category, { amount: money.amount, vat: money.vat_amount })
    showToast(expenseText(lang, 'saved'), 'success')
    booksChanged()
  }

  const textField = (key: 'vendor' | 'description' | 'ref' | 'bank_account', testId?: string) => (
    <FieldLabel label={expenseText(lang, key)}>
      <input
        dir="auto"
        data-testid={testId}
        value={draft[key]}
        onChange={({ target }) => change({ [key]: target.value })}
        className={inputCls}
      />
    </FieldLabel>
  )
  return (
    <Modal open size="sheet" testId="exp-drawer" title={expenseText(lang, 'new')} onClose={onClose}>
      <Form
        id="ef"
        recordName={null}
        check={() => (isSpent(draft) ? null : expenseText(lang, 'vat_within_amount'))}
        onSave={save}
      >
        <FieldLabel label={expenseText(lang, 'date')}>
          <DateInput
            required
            data-testid="ef-date"
            value={draft.date}
            onChange={({ target }) => change({ date: target.value })}
          />
        </FieldLabel>
        <FieldLabel label={expenseText(lang, 'category')}>
          <ChoiceSelect
            data-testid="ef-category"
            choices={PLATFORM_EXPENSE_CATEGORIES}
            value={draft.category}
            onChoose={category => change({ category })}
          />
        </FieldLabel>
        {textField('vendor', 'ef-vendor')}
        {textField('description', 'ef-desc')}
        <AmountWithVat
          id="ef"
          label={expenseText(lang, 'amount')}
          date={draft.date}
          amount={draft.amount}
          vat={draft.vat}
          onChange={change}
        />
        <FieldLabel label={expenseText(lang, 'method')}>
          <ChoiceSelect
            choices={EXPENSE_PAY_METHODS}
            value={draft.pay_method}
            onChoose={pay_method => change({ pay_method })}
          />
        </FieldLabel>
        {textField('ref')}
        {textField('bank_account')}
      </Form>
    </Modal>
  )
}
