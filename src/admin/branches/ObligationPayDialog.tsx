/*
 * Asks what was really paid for the next due cycle of an obligation and hands it to the caller as
 * one payment. The dialog books nothing itself: its state starts from the obligation, the user
 * corrects it, and saving passes it to onConfirm, whose promise goes back to the form. The
 * obligation is read into the state only on mounting, so another obligation needs a newly mounted
 * dialog.
 */
import { useState } from 'react'
import { CashOrBankSelect } from '../../accounting/CashOrBankSelect'
import { VatWithin } from '../../accounting/VatWithin'
import type { BranchObligation } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { useDayOfForm } from '../../foundation/forms/newDay'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { ShortCash } from '../../foundation/records/ShortCash'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { num } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import { branchText } from './texts'

/**
 * What the caller gets on confirmation, complete enough to book from.
 */
export interface ObligationPayment {
  /** It stays from one attempt to the next, so that the money counts once. */
  id: string
  /**
   * Above 0, as the form counts as incomplete otherwise. It can differ from the amount on the
   * obligation.
   */
  amount: number
  paid_on: string
  method: BranchObligation['pay_method']
  /** In percent, where the amount has VAT in it. */
  vatRate: number
}

interface ObligationPayDialogProps {
  /**
   * Supplies the title, the due date and the starting values, and is not changed here.
   */
  ob: BranchObligation
  /** As it is called. */
  branch: string
  onClose: () => void
  /** Null when nothing was paid. */
  onConfirm: (payment: ObligationPayment) => Promise<unknown>
}

/** Pays the cycle of an obligation that is due next. */
export function ObligationPayDialog({ ob, branch, onClose, onConfirm }: ObligationPayDialogProps) {
  const { lang } = useLanguage()
  // uid is passed, not called, so React runs it once on mounting. Calling it at each render would
  // give a second attempt a new id, and the same payment could count twice.
  const [id] = useState(uid)
  // Kept as text while it is typed and turned into a number on saving. An obligation with no
  // amount, or with 0, starts blank, so that the user has to enter one.
  const [amount, setAmount] = useState(ob.amount ? String(ob.amount) : '')
  const [paid_on, setPaidOn] = useDayOfForm()
  // The usual method is only a suggestion. Choosing cash also brings up the ShortCash notice for
  // the typed amount.
  const [method, setMethod] = useState(ob.pay_method)
  // Starts at 0, so VAT is counted only when the user says that the amount contains it.
  const [vatRate, setVatRate] = useState(0)
  return (
    <Modal open title={`${branchText(lang, 'pay')}: ${apart(ob.title)}`} onClose={onClose}>
      <Form
        id="br-pay"
        recordName={null}
        incomplete={!(num(amount) > 0)}
        onSave={() => onConfirm({ id, amount: num(amount), paid_on, method, vatRate })}
        saveLabel={branchText(lang, 'confirm_payment')}
      >
        <p className="mb-4 text-slate-700">
          {fillTemplate(branchText(lang, 'due_line'), { date: ltr(ob.next_due), branch })}
        </p>
        <div className="grid items-end gap-x-4 sm:grid-cols-2">
          <FieldLabel label={branchText(lang, 'actual_amount')}>
            <AmountInput required data-testid="br-pay-amount" value={amount} onText={setAmount} />
          </FieldLabel>
          <VatWithin testId="br-pay-vat" rate={vatRate} onChange={setVatRate} />
          <FieldLabel label={branchText(lang, 'paid_on')}>
            <DateInput
              required
              data-testid="br-pay-date"
              value={paid_on}
              onChange={({ target }) => setPaidOn(target.value)}
            />
          </FieldLabel>
          <FieldLabel label={branchText(lang, 'method')}>
            <CashOrBankSelect data-testid="br-pay-method" value={method} onChange={setMethod} />
          </FieldLabel>
          {method === 'cash' && <ShortCash testId="br-pay-short" amount={num(amount)} />}
        </div>
        <p className="text-slate-600 text-xs leading-5">{branchText(lang, 'pay_note')}</p>
      </Form>
    </Modal>
  )
}
