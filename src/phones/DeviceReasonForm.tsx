/*
 * Asks for the reason of one action on an employee's phone and sends it to the procedure that
 * carries the action out. The `action` given decides everything else: the least length of the
 * reason, the labels, the warning and the call made. When the call succeeds, a message is shown
 * and `onDone` lets the caller read its lists again.
 */
import { useState } from 'react'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { Form } from '../foundation/forms/Form'
import { showToast } from '../foundation/kit/notices/toasts'
import { inputCls } from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'
import { askDevices } from './askDevices'
import { type EmployeeDeviceRow, STOP_REASONS } from './deviceRows'
import { phoneText } from './texts'

/**
 * A new action needs a length in `SHORTEST`, a branch in `send`, and its `_done` and `_title`
 * texts; a `_warn` text too, unless it is excepted like `grant` and `reject`.
 */
export type DeviceAction = 'revoke' | 'bio_reset' | 'stop' | 'grant' | 'lift' | 'approve' | 'reject'

/** The shortest reason that each takes. */
const SHORTEST: Record<DeviceAction, number> = {
  revoke: 3,
  bio_reset: 3,
  stop: 5,
  grant: 3,
  lift: 3,
  approve: 0,
  reject: 3,
}

/**
 * Partial, because an action without an entry falls back to the general wording, 'confirm' or
 * 'reason'.
 */
type Words = Partial<Record<DeviceAction, Parameters<typeof phoneText>[1]>>
const CONFIRM: Words = { approve: 'approve', reject: 'reject', stop: 'stop_send' }
const REASON: Words = { approve: 'note_opt', reject: 'reject_reason' }

interface DeviceReasonFormProps {
  action: DeviceAction
  row: EmployeeDeviceRow
  onDone: () => void
}

/** Nothing is done about somebody's phone without saying why. */
export function DeviceReasonForm({ action, row, onDone }: DeviceReasonFormProps) {
  const { lang } = useLanguage()
  const [reason, setReason] = useState('')
  const [type, setType] = useState('')
  const shortest = SHORTEST[action]
  const text = (key: Parameters<typeof phoneText>[1]) => phoneText(lang, key)

  function send() {
    const why = { p_employee_id: row.id, p_reason: reason.trim() }
    // Built for each action but sent only for `approve` and `reject`. Those are offered for rows
    // with a pending stop, so the id is there when it counts; the fallback merely satisfies the
    // type. An approval without a note sends null.
    const decision = { p_request_id: row.stop?.id ?? '', p_note: reason.trim() || null }
    switch (action) {
      case 'revoke':
        return askDevices('device_hr_revoke', why)
      case 'bio_reset':
        return askDevices('device_hr_bio_reset', why)
      case 'grant':
        return askDevices('device_hr_grant_self', why)
      case 'lift':
        return askDevices('device_stop_lift', why)
      case 'stop':
        return askDevices('device_stop_request', { ...why, p_type: type })
      // Covers `approve` and `reject`, which share a procedure and differ in `p_approve`. A new
      // action without its own case would end up here as a rejection.
      default:
        return askDevices('device_stop_decide', { ...decision, p_approve: action === 'approve' })
    }
  }
  // `approve` is marked as dangerous along with `revoke`, since approving is what makes a
  // requested stop take effect. The reason for a stop needs at least 5 characters, while the note
  // of an approval has a minimum of 0 and isn't required.
  return (
    <Form
      id="mob-reason"
      saveTestId="mob-reason-ok"
      saveLabel={text(CONFIRM[action] ?? 'confirm')}
      danger={action === 'revoke' || action === 'approve'}
      recordName={null}
      onSave={async () => {
        // Without a truthy answer the save counts as failed: no success message appears and the
        // caller isn't told to reload.
        if (!(await send())) return false
        showToast(text(`${action}_done`), 'success')
        onDone()
      }}
    >
      <p className="mb-3 text-slate-700 text-sm">
        <b>{row.name}</b>
        {action !== 'grant' && action !== 'reject' && ` — ${text(`${action}_warn`)}`}
      </p>
      {action === 'stop' && (
        <FieldLabel label={text('stop_type')}>
          <select
            data-testid="mob-stop-type"
            required
            value={type}
            onChange={({ target }) => setType(target.value)}
            className={inputCls}
          >
            <option value="">—</option>
            {Object.entries(STOP_REASONS).map(([key, name]) => (
              <option key={key} value={key}>
                {name[lang]}
              </option>
            ))}
          </select>
        </FieldLabel>
      )}
      <FieldLabel label={text(REASON[action] ?? 'reason')}>
        <textarea
          data-testid="mob-reason"
          rows={3}
          maxLength={500}
          minLength={shortest}
          required={shortest > 0}
          placeholder={text(action === 'stop' ? 'stop_ph' : 'reason_ph')}
          value={reason}
          onChange={({ target }) => setReason(target.value)}
          className={inputCls}
        />
      </FieldLabel>
    </Form>
  )
}
