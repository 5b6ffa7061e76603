import { useState } from 'react'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { useFigures } from '../foundation/backend/useFigures'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { Form } from '../foundation/forms/Form'
import { Modal } from '../foundation/kit/dialogs/Modal'
import { Notice } from '../foundation/kit/notices/Notice'
import { inputCls } from '../foundation/kit/theme'
import { BankAccountField } from '../foundation/records/BankAccountField'
import { calledAmong } from '../foundation/records/namesakes'
import { ShortCash } from '../foundation/records/ShortCash'
import { useStore } from '../foundation/store'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { useLanguage } from '../foundation/text/language'
import { apart } from '../foundation/text/ltr'
import { SAR } from '../foundation/text/numbers'
import { type Payout, type PayoutQuestion, payoutQuestion } from './payout'
import { requestsText } from './texts'

/** Asks how an advance is paid, and says first when the cash box doesn't hold as much. */
export function PayoutDialog() {
  const asked = useStore(payoutQuestion, question => question.asked)
  return asked && <PayoutForm {...asked} />
}

function PayoutForm({ to, amount, answer }: PayoutQuestion) {
  const { t, lang } = useLanguage()
  const [method, setMethod] = useState<Payout['method']>('cash')
  const [terminal, setTerminal] = useState('')
  const { figures } = useFigures('treasury_balances', {})
  const { rows: employees } = useSharedTable('employees')
  const name = apart(calledAmong(employees, { id: to.id ?? '', name: to.name ?? '' }))
  const hasLeft = employees.some(({ id, active }) => id === to.id && active === false)

  return (
    <Modal open title={requestsText(lang, 'payout_title')} onClose={() => answer(null)}>
      <Form
        id="payout"
        recordName={null}
        saveLabel={method === 'before_books' ? t('approve') : requestsText(lang, 'payout_approve')}
        onSave={() => {
          answer({ method, terminal: method === 'bank' ? terminal : '' })
          return true
        }}
      >
        <p className="mb-4 text-slate-700">
          {fillTemplate(requestsText(lang, method === 'before_books' ? 'payout_recovers' : 'payout_note'), {
            v: SAR(amount),
            name,
          })}
        </p>
        {hasLeft && (
          <Notice tone="warn" testId="payout-left" className="mb-4">
            {fillTemplate(requestsText(lang, 'payout_left'), { name })}
          </Notice>
        )}
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel
            className="only:col-span-full"
            label={t('method')}
            hint={
              figures && method === 'cash' && fillTemplate(requestsText(lang, 'payout_cash'), { v: SAR(figures.cash) })
            }
          >
            <select
              data-testid="payout-method"
              value={method}
              onChange={({ target }) => setMethod(target.value as Payout['method'])}
              className={inputCls}
            >
              <option value="cash">{t('cash')}</option>
              <option value="bank">{t('bank')}</option>
              <option value="before_books">{requestsText(lang, 'payout_before')}</option>
            </select>
          </FieldLabel>
          <BankAccountField testId="payout-bank" method={method} value={terminal} onChange={setTerminal} />
        </div>
        {method === 'cash' && <ShortCash testId="payout-short" amount={amount} />}
      </Form>
    </Modal>
  )
}
