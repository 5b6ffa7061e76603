import { Banknote } from 'lucide-react'
import { useState } from 'react'
import type { PosShift } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { Notice } from '../../foundation/kit/notices/Notice'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { num } from '../../foundation/text/numbers'
import { openShiftError } from '../offlineOutbox/shift'
import { OPEN_SHIFT_ERROR_TEXT, SQL_POS } from '../pieces/texts'
import { shiftText } from './texts'

interface OpenShiftFormProps {
  cashier: string
  /** What the register is called on its shifts. */
  register: string
  shifts: readonly PosShift[]
  /** False or null when no shift was opened, which the cashier knows by then. */
  onOpen: (openingCash: number) => Promise<unknown>
  /** The database has no tables for tills, or lacks what the file named by `missing` brings. */
  notEnabled?: boolean
  missing?: string
}

/** Stands in place of the till until its cashier has an open shift. */
export function OpenShiftForm(props: OpenShiftFormProps) {
  const { cashier, register, shifts, onOpen, notEnabled = false, missing = SQL_POS } = props
  const { lang } = useLanguage()
  const [amount, setAmount] = useState('')

  function fault() {
    const error = openShiftError(amount || 0, shifts, cashier, register)
    return error && OPEN_SHIFT_ERROR_TEXT(lang, error)
  }

  return (
    <section data-testid="pos-open-shift" className={`${cardCls} mx-auto mt-6 max-w-md p-5 sm:mt-12 sm:p-7`}>
      <div className="mb-6 grid justify-items-center gap-1 text-center">
        <span className="mb-2 grid size-14 place-content-center rounded-2xl bg-brand-tint text-brand">
          <Banknote aria-hidden className="size-7" />
        </span>
        <h2 className="font-semibold text-slate-900 text-xl">{shiftText(lang, 'open_title')}</h2>
        <p className="text-slate-600">
          <bdi>{shownPerson(cashier, lang)}</bdi>
          {' · '}
          <bdi>{register}</bdi>
        </p>
      </div>
      {notEnabled ? (
        <Notice tone="warn" testId="pos-notenabled">
          {shiftText(lang, 'run_migration')}
          <b dir="ltr" className="inline-block">
            {missing}
          </b>
          {shiftText(lang, 'then_reload')}
        </Notice>
      ) : (
        <Form
          id="open-shift"
          saveTestId="open-shift"
          saveLabel={shiftText(lang, 'start')}
          // The till that opens says so.
          recordName={null}
          check={fault}
          onSave={() => onOpen(num(amount))}
        >
          <FieldLabel label={shiftText(lang, 'opening_cash_label')}>
            <AmountInput
              data-testid="open-cash"
              autoFocus
              signed
              placeholder="0"
              value={amount}
              onText={setAmount}
              className={`${inputCls} min-h-12 font-semibold text-xl!`}
            />
          </FieldLabel>
        </Form>
      )}
    </section>
  )
}
