import { useState } from 'react'
import type { SupplierPaymentDraft } from '../../accounting/payments'
import { sumsOfBills, useSettlesInFull } from '../../accounting/useSettlesInFull'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { useDayOfForm } from '../../foundation/forms/newDay'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { inputCls } from '../../foundation/kit/theme'
import { BankAccountField } from '../../foundation/records/BankAccountField'
import { ShortCash } from '../../foundation/records/ShortCash'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { num, SAR } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { useSupplierFigures } from './supplierFigures'
import { payablesText, statementText } from './texts'

/** A supplier to be paid, or one of its bills. */
export interface PaymentTarget {
  account: string
  supplier: string
  billId?: string
}

interface SupplierPaymentFormProps {
  target: PaymentTarget
  /** False when nothing was paid, null when no answer tells. */
  onSave: (payment: SupplierPaymentDraft, how: { settles: number | null }) => Promise<boolean | null>
  onClose: () => void
}

/** Pays one bill of a supplier, or its oldest ones. */
export function SupplierPaymentForm({ target, onSave, onClose }: SupplierPaymentFormProps) {
  const { account, supplier } = target
  const { lang } = useLanguage()
  const { figures, failed, retry } = useSupplierFigures('payable_bills', { p_supplier: account })
  const [id] = useState(uid)
  const [billId, setBillId] = useState(target.billId ?? '')
  /** What got no answer. */
  const [sent, setSent] = useState<SupplierPaymentDraft>()
  const [typed, setTyped] = useState<string | null>(null)
  const [method, setMethod] = useState<'bank' | 'cash'>('bank')
  const [terminal, setTerminal] = useState('')
  const [date, setDate] = useDayOfForm()
  const [ref, setRef] = useState('')

  const bills = figures?.rows ?? []
  const { owed, abroad } = sumsOfBills(billId ? bills.filter(bill => bill.id === billId) : bills)
  // All that is owed, until something else is typed.
  const amount = typed ?? (owed || '')
  const { settles, field: inFullField } = useSettlesInFull('pay-in-full', num(amount), owed, abroad)
  /** It may have paid by now what would be too much. */
  const isSentAgain = sent?.amount === num(amount) && sent.purchase_id === (billId || null)
  const tooMuch = figures !== null && settles === null && !isSentAgain && num(amount) > owed + 0.005

  async function save() {
    const party = { supplier_id: account, supplier_name: supplier }
    const payment = { id, ...party, purchase_id: billId || null, method, date, ref: ref.trim() }
    const from = method === 'bank' && terminal ? { terminal } : {}
    const isExact = settles !== null || isSentAgain
    const draft = { ...payment, ...from, amount: isExact ? num(amount) : Math.min(num(amount), owed) }
    const paid = await onSave(draft, { settles })
    if (paid) return true
    if (paid === null) {
      setSent(draft)
      setTyped(String(draft.amount))
    }
    // Somebody else may have paid it meanwhile.
    retry()
    return false
  }

  return (
    <Modal open title={`${payablesText(lang, 'paying')}: ${apart(supplier)}`} onClose={onClose}>
      {failed && !figures ? (
        <NotLoaded id="pay" onRetry={retry} />
      ) : (
        <Form
          id="pay"
          recordName={fillTemplate(payablesText(lang, 'paid'), { name: supplier })}
          onSave={save}
          saveLabel={payablesText(lang, 'save')}
          incomplete={!figures || (num(amount) <= 0 && settles === null) || tooMuch}
        >
          <div className="grid gap-x-4 sm:grid-cols-2">
            <FieldLabel label={payablesText(lang, 'num')} className="sm:col-span-full">
              <select
                data-testid="pay-bill"
                value={billId}
                onChange={({ target }) => {
                  setBillId(target.value)
                  setTyped(null)
                }}
                className={inputCls}
              >
                <option value="">{payablesText(lang, 'any')}</option>
                {bills.map(({ id, number, remaining }) => (
                  <option key={id} value={id}>
                    {number || statementText(lang, 'opened')} · {SAR(remaining)}
                  </option>
                ))}
              </select>
            </FieldLabel>
            <FieldLabel
              label={`${payablesText(lang, 'amt')} (${payablesText(lang, 'max')}: ${figures ? SAR(owed) : '…'})`}
              error={tooMuch && payablesText(lang, 'more_than_owed')}
              className="sm:col-span-full"
            >
              <AmountInput required data-testid="pay-amount" value={amount} onText={setTyped} />
            </FieldLabel>
            {inFullField}
            <FieldLabel label={payablesText(lang, 'meth')}>
              <select
                data-testid="pay-method"
                value={method}
                onChange={({ target }) => setMethod(target.value === 'cash' ? 'cash' : 'bank')}
                className={inputCls}
              >
                <option value="bank">{payablesText(lang, 'bank')}</option>
                <option value="cash">{payablesText(lang, 'cash')}</option>
              </select>
            </FieldLabel>
            <FieldLabel label={payablesText(lang, 'date')}>
              <DateInput
                required
                data-testid="pay-date"
                value={date}
                onChange={({ target }) => setDate(target.value)}
              />
            </FieldLabel>
            <BankAccountField
              testId="pay-bank"
              method={method}
              value={terminal}
              onChange={setTerminal}
              className="sm:col-span-full"
            />
            {method === 'cash' && <ShortCash testId="pay-short" amount={num(amount)} />}
            <FieldLabel label={payablesText(lang, 'ref')} className="sm:col-span-full">
              <input
                data-testid="pay-ref"
                value={ref}
                onChange={({ target }) => setRef(target.value)}
                className={inputCls}
              />
            </FieldLabel>
          </div>
        </Form>
      )}
    </Modal>
  )
}
