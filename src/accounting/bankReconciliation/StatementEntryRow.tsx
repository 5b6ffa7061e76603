import { useState } from 'react'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { inputCls } from '../../foundation/kit/theme'
import { isIsoDate } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import type { NewMovement } from '../cashBook/cashBook'
import { ExpenseCategoryField } from '../expenses/ExpenseCategoryField'
import { debtOf } from '../expenses/expenseCategories'
import type { NewExpense } from '../expenses/expensePostings'
import type { BankStatementLine } from './matchStatement'
import { reconciliationText } from './texts'

interface StatementEntryRowProps {
  /** Under which it is booked, once. */
  id: string
  statement: BankStatementLine
  /** It has the amount of a salary transfer, or of what came back of one. */
  salary: boolean
  // Both answer null when nothing was saved.
  addManualTx: (movement: NewMovement) => Promise<unknown>
  addExpense: (expense: NewExpense) => Promise<unknown>
  onCreated: () => void
  onCancel: () => void
}

/**
 * Books what only the bank knows of: as an expense where its category is chosen, as cash of our own on its way between
 * cash box and bank, else as money that moved.
 */
export function StatementEntryRow(props: StatementEntryRowProps) {
  const { id, statement, salary, addManualTx, addExpense, onCreated, onCancel } = props
  const { t, lang } = useLanguage()
  const spent = statement.amount < 0
  const [description, setDescription] = useState(
    statement.description || reconciliationText(lang, spent ? 'payment_voucher' : 'receipt_voucher'),
  )
  const [category, setCategory] = useState(salary ? t('cat_salaries_wages') : '')
  const [vendor, setVendor] = useState('')
  const [own, setOwn] = useState(false)
  const readable = isIsoDate(statement.date)
  const [date, setDate] = useState(readable ? statement.date : '')

  function save() {
    const movement = { id, description: description.trim(), date, method: 'bank' } as const
    if (category.trim()) {
      // Wages that come back are owed again.
      const paid = { ...movement, amount: -statement.amount, category: category.trim(), _reconciled: true }
      return addExpense(debtOf(category) === 'payable' ? { ...paid, vendor: vendor.trim() } : paid)
    }
    const moved = { amount: statement.amount, ref: statement.reference, reconciled: true }
    return addManualTx({ ...movement, ...moved, ...(own && { _own: true }) })
  }

  return (
    <Form
      id="recon-entry"
      recordName={description}
      onSave={save}
      saveLabel={reconciliationText(lang, 'post')}
      onClose={onCreated}
      onCancel={onCancel}
    >
      <p className="mb-4 flex gap-4 text-slate-700">
        <bdi>{statement.date}</bdi>
        <strong className="font-semibold">{SAR(statement.amount)}</strong>
      </p>
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={reconciliationText(lang, 'statement_text')}>
          <input
            required
            dir="auto"
            data-testid="recon-entry-desc"
            value={description}
            onChange={({ target }) => setDescription(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={reconciliationText(lang, 'origin')}>
          <select
            data-testid="recon-entry-origin"
            value={own ? 'own' : !spent && category ? 'wages' : 'other'}
            onChange={({ target }) => {
              setOwn(target.value === 'own')
              setCategory(target.value === 'wages' ? t('cat_salaries_wages') : '')
            }}
            className={inputCls}
          >
            <option value="other">{reconciliationText(lang, spent ? 'spent' : 'earned')}</option>
            {!spent && <option value="wages">{reconciliationText(lang, 'wages_back')}</option>}
            <option value="own">{reconciliationText(lang, spent ? 'own_out' : 'own_in')}</option>
          </select>
        </FieldLabel>
        {spent && !own && (
          <ExpenseCategoryField
            grouped
            label={reconciliationText(lang, 'map')}
            testId="recon-entry-category"
            value={category}
            onChange={setCategory}
            vendor={{ value: vendor, onChange: setVendor }}
          />
        )}
        {!readable && (
          <FieldLabel label={reconciliationText(lang, 'system_date')}>
            <DateInput required value={date} onChange={({ target }) => setDate(target.value)} />
          </FieldLabel>
        )}
      </div>
    </Form>
  )
}
