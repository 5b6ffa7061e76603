/*
 * Lets an employee pick a name from the roster and unlock with a four-digit PIN. The roster is
 * either a state, loading or failed, or a list, and each case has its own view; the form appears
 * only for a list with somebody in it. The PIN goes to a database function that answers whether it
 * is right, and the chosen roster entry is then handed to onUnlock. Loading the roster again is
 * the caller's task, through onRetry.
 */
import { type FormEvent, useMemo, useRef, useState } from 'react'
import { FormMessage, formCls, SubmitButton } from '../../foundation/auth/formParts'
import { supabase } from '../../foundation/backend/client'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { failureReason } from '../../foundation/forms/saveMessages'
import { inputCls, primaryBtnCls } from '../../foundation/kit/theme'
import { calledAmong } from '../../foundation/records/namesakes'
import { useLanguage } from '../../foundation/text/language'
import { toLatinDigits } from '../../foundation/text/numbers'
import type { Roster, RosterEntry } from './useRoster'

interface PinUnlockProps {
  roster: Roster
  onUnlock: (employee: RosterEntry) => void
  onRetry: () => void
}

/** Employees choose their name and give their PIN, which only the server knows. */
export function PinUnlock({ roster, onUnlock, onRetry }: PinUnlockProps) {
  const { t } = useLanguage()
  const [employeeId, setEmployeeId] = useState('')
  const [pin, setPin] = useState('')
  const [error, setError] = useState('')
  const [busy, setBusy] = useState(false)
  // Lets a refused PIN be selected in the field without the user reaching for it.
  const pinField = useRef<HTMLInputElement>(null)
  /** Of two with one name each finds himself by his code, or else by his job. */
  const people = useMemo(
    () => (typeof roster === 'string' ? [] : roster.map(entry => ({ ...entry, code: entry.job_title }))),
    [roster],
  )

  // These early returns must stay below the hooks, which React needs in the same order on each
  // render. Past both strings the roster is known to be a list.
  if (roster === 'loading') return <p className="py-8 text-center text-slate-500 text-sm">{t('ss_loading')}</p>
  if (roster === 'failed') {
    return (
      <div className={formCls}>
        <FormMessage testId="gate-error" text="gate_roster_failed" />
        <button type="button" data-testid="gate-retry" onClick={onRetry} className={primaryBtnCls}>
          {t('ss_retry')}
        </button>
      </div>
    )
  }
  if (roster.length === 0) {
    return (
      <p className="rounded-lg bg-slate-50 p-4 text-center text-slate-600 text-sm leading-6">
        {t('no_staff_configured')}
      </p>
    )
  }

  // Looked up by id on each render, so it is undefined while nobody is chosen and also when a new
  // roster no longer has that id. It is the roster's own entry, not the copy in people that
  // carries a code.
  const employee = roster.find(({ id }) => id === employeeId)

  // Checks the entry here first, so no call is made without an employee or with a PIN such as
  // "123".
  async function unlock(event: FormEvent) {
    event.preventDefault()
    if (!employee) return setError('select_employee_first')
    if (pin.length !== 4) return setError('pin_must_be_4')
    setBusy(true)
    const { data: right, error } = await supabase.rpc('staff_gate_verify_pin', {
      p_employee_id: employee.id,
      p_pin: pin,
    })
    setBusy(false)
    // A call that failed says nothing about the PIN, so it gets its own reason and not wrong_pin.
    if (error) return setError(failureReason(error))
    if (!right) {
      // Selects the refused digits, so the next key typed replaces them.
      pinField.current?.select()
      // The form also compares the error with this exact key to show the extra hint under the
      // message.
      return setError('wrong_pin')
    }
    setError('')
    onUnlock(employee)
  }

  return (
    <form noValidate onSubmit={unlock} className={formCls}>
      <div className="*:mb-0">
        <FieldLabel label={t('employee')}>
          <select
            required
            data-testid="gate-employee"
            value={employeeId}
            onChange={({ target }) => {
              setEmployeeId(target.value)
              setError('')
            }}
            className={inputCls}
          >
            <option value="">{t('choose_employee')}</option>
            {people.map(person => (
              <option key={person.id} value={person.id}>
                {calledAmong(people, person)}
              </option>
            ))}
          </select>
        </FieldLabel>
        {employee && (
          <p className="mt-1.5 text-slate-600 text-sm">
            {t('job_title')}: <b className="font-semibold">{employee.job_title || '-'}</b>
          </p>
        )}
      </div>
      <FieldLabel label={t('pin_code')}>
        <input
          ref={pinField}
          required
          dir="ltr"
          type="password"
          inputMode="numeric"
          autoComplete="off"
          data-testid="gate-pin"
          value={pin}
          onChange={({ target }) => {
            // Digits are converted before the rest is removed, because \D also matches Arabic
            // digits and would drop them. "١٢-٣٤٥" becomes "12-345", then "12345", and is cut to
            // "1234".
            setPin(toLatinDigits(target.value).replace(/\D/g, '').slice(0, 4))
            setError('')
          }}
          className={`${inputCls} text-center! text-lg tracking-[0.75em]`}
        />
      </FieldLabel>
      <FormMessage testId="gate-error" text={error} />
      {error === 'wrong_pin' && <p className="text-slate-500 text-xs leading-5">{t('gate_pin_closes')}</p>}
      <SubmitButton testId="gate-submit" label="unlock" busy={busy} />
    </form>
  )
}
