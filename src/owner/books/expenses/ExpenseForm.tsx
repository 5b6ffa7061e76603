import { useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { Form } from '../../../foundation/forms/Form'
import { DateInput } from '../../../foundation/forms/fields'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { Modal } from '../../../foundation/kit/dialogs/Modal'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { inputCls } from '../../../foundation/kit/theme'
import { earlierReturn } from '../../../foundation/tax/IssueDateField'
import { isIsoDate, todayISO } from '../../../foundation/text/dates'
import { useLanguage } from '../../../foundation/text/language'
import { num } from '../../../foundation/text/numbers'
import { useEntryId } from '../../useEntryId'
import { booksChanged, ownerAudit } from '../useBooks'
import { isSpent, NO_SPENDING, SpendingFields, spendingRow } from './SpendingFields'
import { expenseText } from './texts'

const newExpense = () => ({ ...NO_SPENDING, date: todayISO(), description: '', ref: '', bank_account: '' })

/** Something that the operator paid. */
export function ExpenseForm({ onClose }: { onClose: () => void }) {
  const { lang } = useLanguage()
  const [draft, setDraft] = useState(newExpense)
  const idOf = useEntryId()
  const change = (changes: Partial<typeof draft>) => setDraft(before => ({ ...before, ...changes }))

  async function save() {
    const row = spendingRow(draft)
    const texts = (['description', 'ref', 'bank_account'] as const).map(key => [key, draft[key].trim() || null])
    const { error } = await supabase
      .from('platform_expenses')
      .upsert(
        { id: idOf(draft), date: draft.date, ...row, ...Object.fromEntries(texts) },
        { onConflict: 'id', ignoreDuplicates: true },
      )
    if (error) {
      tellFailure(error)
      return false
    }
    ownerAudit('expense_add', row.category, { amount: row.amount, vat: row.vat_amount })
    showToast(expenseText(lang, 'saved'), 'success')
    booksChanged()
  }

  const textField = (key: 'description' | 'ref' | 'bank_account', testId?: string) => (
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
        <FieldLabel
          label={expenseText(lang, 'date')}
          hint={num(draft.vat) > 0 && isIsoDate(draft.date) && earlierReturn(draft.date, lang)}
        >
          <DateInput
            required
            data-testid="ef-date"
            value={draft.date}
            onChange={({ target }) => change({ date: target.value })}
          />
        </FieldLabel>
        <SpendingFields
          id="ef"
          draft={draft}
          onChange={change}
          amountLabel={expenseText(lang, 'amount')}
          date={draft.date}
        >
          {textField('description', 'ef-desc')}
        </SpendingFields>
        {textField('ref')}
        {textField('bank_account')}
      </Form>
    </Modal>
  )
}
