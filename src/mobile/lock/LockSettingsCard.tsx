import { type FormEvent, useEffect, useState } from 'react'
import { toLatinDigits } from '../../foundation/text/numbers'
import { fingerprintAvailable } from '../fingerprint/fingerprint'
import { CARD, FIELD, PRIMARY, SECONDARY } from '../pieces'
import { type Status, StatusMessage } from '../StatusMessage'
import { clearAppLock, disableLockBiometric, enableLockBiometric, isValidPin, lockStatus, setAppPin } from './appLock'

/** Where the employee sets, changes and ends the lock of his app. */
export function LockSettingsCard({ onChange }: { onChange?: () => void }) {
  const [lock, setLock] = useState(lockStatus)
  const [canAskOwner, setCanAskOwner] = useState(false)
  const [writing, setWriting] = useState(false)
  const [message, setMessage] = useState<Status | null>(null)

  useEffect(() => {
    fingerprintAvailable().then(setCanAskOwner)
  }, [])

  function changed(news: Status | null) {
    setMessage(news)
    setLock(lockStatus())
    onChange?.()
  }
  async function startBiometric() {
    changed(
      (await enableLockBiometric())
        ? { ok: true, text: 'تم تفعيل البصمة.' }
        : { ok: false, text: 'تعذّر تفعيل البصمة على هذا الجهاز.' },
    )
  }
  const act = (change: () => void) => () => {
    change()
    changed(null)
  }

  return (
    <section data-testid="lock-card" className={`${CARD} grid grid-cols-1 gap-3`}>
      <h3 className="font-semibold">قفل التطبيق</h3>
      <p className="text-sm leading-6 text-slate-600">
        يمنع أي شخص يمسك هاتفك من فتح بياناتك. اختر رمزًا خفيفًا من 4 إلى 6 أرقام، وأضف البصمة إن أحببت.
      </p>
      <StatusMessage m={message} />
      {writing ? (
        <PinForm
          onFail={text => setMessage({ ok: false, text })}
          onSaved={() => {
            setWriting(false)
            changed({ ok: true, text: 'تم تفعيل القفل.' })
          }}
          onCancel={() => setWriting(false)}
        />
      ) : (
        <div className="flex flex-wrap gap-2">
          <button
            type="button"
            data-testid="lock-set"
            onClick={() => {
              setMessage(null)
              setWriting(true)
            }}
            className={PRIMARY}
          >
            {lock.enabled ? 'تغيير الرمز' : 'تفعيل القفل'}
          </button>
          {lock.enabled && canAskOwner && (
            <button
              type="button"
              data-testid="lock-bio-toggle"
              onClick={lock.bio ? act(disableLockBiometric) : startBiometric}
              className={SECONDARY}
            >
              {lock.bio ? 'إيقاف البصمة' : 'تفعيل البصمة / الوجه'}
            </button>
          )}
          {lock.enabled && (
            <button type="button" data-testid="lock-off" onClick={act(clearAppLock)} className={SECONDARY}>
              إيقاف القفل
            </button>
          )}
        </div>
      )}
    </section>
  )
}

interface PinFormProps {
  onFail: (text: string) => void
  onSaved: () => void
  onCancel: () => void
}

function PinForm({ onFail, onSaved, onCancel }: PinFormProps) {
  const [pins, setPins] = useState({ first: '', second: '' })

  async function save(event: FormEvent) {
    event.preventDefault()
    if (!isValidPin(pins.first)) return onFail('الرمز من 4 إلى 6 أرقام.')
    if (pins.first !== pins.second) return onFail('الرمزان غير متطابقين.')
    await setAppPin(pins.first)
    onSaved()
  }
  const field = (name: keyof typeof pins, label: string) => (
    <label className="grid grid-cols-1 gap-1 text-sm font-medium">
      {label}
      <input
        type="password"
        data-testid={`lock-${name}`}
        inputMode="numeric"
        autoComplete="off"
        maxLength={6}
        value={pins[name]}
        onChange={event => setPins({ ...pins, [name]: toLatinDigits(event.target.value).replace(/[^0-9]/g, '') })}
        className={FIELD}
      />
    </label>
  )
  return (
    <form onSubmit={save} className="grid grid-cols-1 gap-3">
      {field('first', 'الرمز الجديد')}
      {field('second', 'أعد كتابة الرمز')}
      <div className="flex gap-2">
        <button type="submit" data-testid="lock-save" className={PRIMARY}>
          حفظ
        </button>
        <button type="button" onClick={onCancel} className={SECONDARY}>
          إلغاء
        </button>
      </div>
    </form>
  )
}
