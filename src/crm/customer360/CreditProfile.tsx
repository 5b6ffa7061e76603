import { useState } from 'react'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { creditLimitCheck } from '../../foundation/records/creditLimit'
import { callLink } from '../../foundation/reference/phoneNumbers'
import { useLanguage } from '../../foundation/text/language'
import { FigureList } from './FigureList'
import type { CustomerSummary } from './jsonColumns'

interface CreditProfileProps {
  customer: CustomerSummary['customer']
  outstanding: number
  /** Null is for any amount. False when it wasn't saved. Absent for whoever may not set it. */
  onSetLimit?: (limit: number | null) => Promise<boolean>
}

/** Who the customer is, and what it may still owe. */
export function CreditProfile({ customer, outstanding, onSetLimit }: CreditProfileProps) {
  const { t } = useLanguage()
  const [typed, setTyped] = useState<string>()
  const limit = typed ?? customer.credit_limit
  const { available } = creditLimitCheck({ limit, outstanding })

  async function save() {
    // Somebody else may have set another one since this page read it.
    if (typed === undefined) return true
    const saved = await onSetLimit?.(typed === '' ? null : Number(typed))
    if (saved) setTyped(undefined)
    return saved
  }

  const field = (
    <FieldLabel label={t('cr_limit')} className="mt-4 sm:max-w-64">
      <AmountInput
        data-testid="c360-limit"
        placeholder={t('cr_unlimited')}
        value={limit}
        onText={setTyped}
        disabled={!onSetLimit}
      />
    </FieldLabel>
  )
  return (
    <>
      <h3 className="font-semibold text-base text-slate-900">
        <bdi>{customer.name}</bdi>
      </h3>
      {customer.phone && (
        <a href={callLink(customer.phone)} dir="ltr" className="text-brand text-sm underline">
          {customer.phone}
        </a>
      )}
      <div className="mt-3">
        <FigureList
          figures={[
            { label: t('cr_outstanding'), value: outstanding, testId: 'c360-outstanding' },
            { label: t('cr_available'), value: available ?? t('cr_unlimited'), testId: 'c360-available' },
          ]}
        />
      </div>
      {onSetLimit ? (
        <Form id="c360-limit" minor onSave={save} recordName={customer.name}>
          {field}
        </Form>
      ) : (
        field
      )}
    </>
  )
}
