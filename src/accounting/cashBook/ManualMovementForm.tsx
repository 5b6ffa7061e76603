import { useState } from 'react'
import type { NewRow } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { SelectOrAddInput } from '../../foundation/forms/SelectOrAddInput'
import { inputCls } from '../../foundation/kit/theme'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { CashOrBankSelect } from '../CashOrBankSelect'
import { ExpenseCategoryField } from '../expenses/ExpenseCategoryField'
import { debtOf } from '../expenses/expenseCategories'
import type { NewExpense } from '../expenses/expensePostings'
import { expenseText } from '../expenses/texts'
import { usePaidWages } from '../expenses/usePaidWages'
import { cashBookText } from './texts'

interface ManualMovementFormProps {
  // Both answer null when nothing was saved.
  onSaveManual: (movement: NewRow<'cashbox'>) => Promise<unknown>
  onSaveExpense: (expense: NewExpense) => Promise<unknown>
  knownVaults: string[]
  bankAccountNames: string[]
}

/** Money that no document speaks for. What is spent on something is an expense. */
export function ManualMovementForm(props: ManualMovementFormProps) {
  const { onSaveManual, onSaveExpense, knownVaults, bankAccountNames } = props
  const { t, lang } = useLanguage()
  const [id] = useState(uid)
  const [description, setDescription] = useState('')
  const [amount, setAmount] = useState('')
  const [date, setDate] = useState(todayISO)
  const [method, setMethod] = useState<'cash' | 'bank'>('cash')
  const [flow, setFlow] = useState<'in' | 'out'>('in')
  const [terminal, setTerminal] = useState('')
  const [category, setCategory] = useState('')
  const [vendor, setVendor] = useState('')
  const { said, field: paysField, waits } = usePaidWages('cash-manual-pays', { category, amount: num(amount), date })

  function save() {
    const movement = { id, description: description.trim(), date, method, terminal: terminal.trim() }
    if (category.trim()) {
      const paid = { ...movement, amount: num(amount), category: category.trim(), ...said }
      return onSaveExpense(debtOf(category) === 'payable' ? { ...paid, vendor: vendor.trim() } : paid)
    }
    return onSaveManual({ ...movement, ref: '', amount: flow === 'out' ? -num(amount) : num(amount) })
  }

  return (
    <Form
      id="cash-manual"
      recordName={description}
      onSave={save}
      incomplete={waits}
      check={() => (category.trim() && num(amount) === 0 ? expenseText(lang, 'above_zero') : null)}
    >
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={t('manual_tx_desc')} className="sm:col-span-full">
          <input
            required
            data-testid="cash-manual-desc"
            value={description}
            onChange={({ target }) => setDescription(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={t('manual_tx_type')}>
          <select
            data-testid="cash-manual-flow"
            value={flow}
            onChange={({ target }) => {
              setFlow(target.value === 'out' ? 'out' : 'in')
              setCategory('')
            }}
            className={inputCls}
          >
            <option value="in">{t('in_flow')}</option>
            <option value="out">{t('out_flow')}</option>
          </select>
        </FieldLabel>
        <FieldLabel label={t('method')}>
          <CashOrBankSelect
            data-testid="cash-manual-method"
            value={method}
            onChange={method => {
              setMethod(method)
              setTerminal('')
            }}
          />
        </FieldLabel>
        <FieldLabel label={t('amount')}>
          <AmountInput
            required
            signed
            data-testid="cash-manual-amount"
            value={amount}
            onText={text => {
              // People write what was paid with a minus, before or after it, which chooses that.
              const size = text.replace(/^-|-$/, '')
              if (size !== text) setFlow('out')
              setAmount(size)
            }}
          />
        </FieldLabel>
        <FieldLabel label={t('date')}>
          <DateInput
            required
            data-testid="cash-manual-date"
            value={date}
            onChange={({ target }) => setDate(target.value)}
          />
        </FieldLabel>
        <FieldLabel
          label={method === 'cash' ? cashBookText(lang, 'vault') : t('bank_account_label')}
          className="sm:col-span-full"
        >
          <SelectOrAddInput
            key={method}
            testId="cash-manual-terminal"
            value={terminal}
            onChange={setTerminal}
            options={method === 'cash' ? knownVaults : bankAccountNames}
            placeholder="—"
            newPlaceholder=""
            addLabel={t(method === 'cash' ? 'add_new_vault' : 'add_new_bank_account_inline')}
          />
        </FieldLabel>
        {flow === 'out' && (
          <ExpenseCategoryField
            grouped
            label={cashBookText(lang, 'expense_category')}
            testId="cash-manual-category"
            value={category}
            onChange={setCategory}
            vendor={{ value: vendor, onChange: setVendor }}
            className="sm:col-span-full"
          />
        )}
        {paysField}
      </div>
    </Form>
  )
}
