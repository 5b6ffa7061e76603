import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { inputCls } from '../../foundation/kit/theme'
import { quarterOf } from '../../foundation/tax/quarters'
import { addDays, todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import type { PostingToolProps } from './LedgerToolsCard'
import { vatQuarterRef } from './openingLines'
import { ledgerToolText } from './texts'
import { YearInput } from './YearInput'

const QUARTERS = [1, 2, 3, 4]

/** What was paid to the tax authority for a quarter, or came back from it. */
export function VatSettlement({ post, disabled }: PostingToolProps) {
  const { t, lang } = useLanguage()
  // It is due by the end of the next month, also for those who file monthly, and is often entered some days later.
  const [due] = useState(() => addDays(-40))
  const [year, setYear] = useState(due.slice(0, 4))
  const [quarter, setQuarter] = useState(quarterOf(due) ?? 1)
  const [kind, setKind] = useState<'pay' | 'refund'>('pay')
  const [amount, setAmount] = useState('')
  const [date, setDate] = useState(todayISO)
  const [method, setMethod] = useState<'bank' | 'cash'>('bank')

  function run() {
    const ref = vatQuarterRef(year, quarter)
    const settlement = { p_ref: ref, p_date: date, p_amount: kind === 'refund' ? -num(amount) : num(amount) }
    return post(supabase.rpc('post_vat_settlement', { ...settlement, p_method: method }), ({ already }) =>
      ledgerToolText(lang, already ? 'vat_already' : 'vat_done'),
    )
  }

  return (
    <Form
      id="jt-vat"
      recordName={null}
      onSave={run}
      saveLabel={ledgerToolText(lang, 'vat_run')}
      saveTestId="jt-vat-run"
      minor
      incomplete={disabled || !(num(amount) > 0)}
    >
      <div className="grid grid-cols-2 gap-x-4">
        <FieldLabel label={t('year')}>
          <YearInput required testId="jt-vat-year" value={year} onChange={setYear} />
        </FieldLabel>
        <FieldLabel label={ledgerToolText(lang, 'vat_quarter')}>
          <select
            data-testid="jt-vat-q"
            value={quarter}
            onChange={({ target }) => setQuarter(Number(target.value))}
            className={inputCls}
          >
            {QUARTERS.map(number => (
              <option key={number} value={number}>
                Q{number}
              </option>
            ))}
          </select>
        </FieldLabel>
        <FieldLabel label={ledgerToolText(lang, 'vat_kind')} className="max-sm:col-span-full">
          <select
            data-testid="jt-vat-kind"
            value={kind}
            onChange={({ target }) => setKind(target.value === 'refund' ? 'refund' : 'pay')}
            className={inputCls}
          >
            <option value="pay">{ledgerToolText(lang, 'vat_pay')}</option>
            <option value="refund">{ledgerToolText(lang, 'vat_refund')}</option>
          </select>
        </FieldLabel>
        <FieldLabel label={t('amount')}>
          <AmountInput required data-testid="jt-vat-amount" value={amount} onText={setAmount} />
        </FieldLabel>
        <FieldLabel label={t('date')}>
          <DateInput required data-testid="jt-vat-date" value={date} onChange={({ target }) => setDate(target.value)} />
        </FieldLabel>
        <FieldLabel label={ledgerToolText(lang, 'vat_method')} className="max-sm:col-span-full">
          <select
            data-testid="jt-vat-method"
            value={method}
            onChange={({ target }) => setMethod(target.value === 'cash' ? 'cash' : 'bank')}
            className={inputCls}
          >
            <option value="bank">{ledgerToolText(lang, 'vat_bank')}</option>
            <option value="cash">{ledgerToolText(lang, 'vat_cash')}</option>
          </select>
        </FieldLabel>
      </div>
    </Form>
  )
}
