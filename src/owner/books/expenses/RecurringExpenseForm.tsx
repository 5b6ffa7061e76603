import { useState } from 'react'
import { supabase } from '../../../foundation/backend/client'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { Form } from '../../../foundation/forms/Form'
import { DateInput } from '../../../foundation/forms/fields'
import { tellFailure } from '../../../foundation/forms/saveMessages'
import { Modal } from '../../../foundation/kit/dialogs/Modal'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { inputCls } from '../../../foundation/kit/theme'
import { todayISO } from '../../../foundation/text/dates'
import { useLanguage } from '../../../foundation/text/language'
import { num } from '../../../foundation/text/numbers'
import { useEntryId } from '../../useEntryId'
import { booksChanged, ownerAudit } from '../useBooks'
import { isSpent, NO_SPENDING, SpendingFields, spendingRow } from './SpendingFields'
import { expenseText } from './texts'

const newRecurring = () => ({ ...NO_SPENDING, name: '', day: '1', start: todayISO() })

/** Something that the operator pays every month. */
export function RecurringExpenseForm({ onClose }: { onClose: () => void }) {
  const { lang } = useLanguage()
  const [draft, setDraft] = useState(newRecurring)
  const idOf = useEntryId()
  const change = (changes: Partial<typeof draft>) => setDraft(before => ({ ...before, ...changes }))

  async function save() {
    const row = { ...spendingRow(draft), name: draft.name.trim() }
    const { error } = await supabase
      .from('platform_recurring_expenses')
      .upsert(
        { id: idOf(draft), ...row, day_of_month: num(draft.day), start_date: draft.start },
        { onConflict: 'id', ignoreDuplicates: true },
      )
    if (error) {
      tellFailure(error)
      return false
    }
    ownerAudit('recurring_add', row.name, { amount: row.amount })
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
        <SpendingFields
          id="tf"
          draft={draft}
          onChange={change}
          amountLabel={expenseText(lang, 'monthly_amount')}
          date={draft.start}
          monthly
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
      </Form>
    </Modal>
  )
}
