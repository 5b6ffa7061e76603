import { type FormEvent, useState } from 'react'
import { mobileErrorText } from '../errorTexts'
import { registerFingerprint } from '../fingerprint/fingerprint'
import { type Status, StatusMessage } from '../StatusMessage'
import { redeemActivationCode } from './redeemActivationCode'

const FIELD = 'mt-1 block h-12 w-full rounded-xl border border-slate-300 bg-white px-3 text-lg'

/** Stands on a phone that is nobody's yet. `isAnothers` tells that somebody else had it before. */
export function ActivationScreen({ onDone }: { onDone: (isAnothers: boolean) => void }) {
  const [employeeCode, setEmployeeCode] = useState('')
  const [code, setCode] = useState('')
  const [busy, setBusy] = useState(false)
  const [message, setMessage] = useState<Status | null>(null)
  const complete = employeeCode.trim() !== '' && code.replace(/\s/g, '').length === 8

  async function activate(event: FormEvent) {
    event.preventDefault()
    if (busy || !complete) return
    setBusy(true)
    setMessage(null)
    const result = await redeemActivationCode(employeeCode, code)
    if (!result.ok) {
      setBusy(false)
      return setMessage({ ok: false, text: mobileErrorText(result) })
    }
    setMessage({ ok: true, text: 'تم التفعيل. ضع بصمتك الآن لربطها بهذا الجوال (لإثبات الحضور والانصراف).' })
    // Whoever doesn't now is asked again at his first check-in.
    await registerFingerprint(true).catch(() => {})
    onDone(result.isAnothers)
  }

  return (
    <>
      <form onSubmit={activate} className="space-y-4 rounded-2xl border border-slate-200 bg-white p-5">
        <h2 className="text-lg font-semibold">تفعيل التطبيق</h2>
        <p className="text-sm leading-6 text-slate-600">
          أدخل رقمك الوظيفي والكود المكوّن من 8 أرقام الذي استلمته من الموارد البشرية أو ولّدته من حسابك. يرتبط التطبيق
          بهاتف واحد فقط.
        </p>
        <label className="block text-sm font-medium">
          الرقم الوظيفي
          <input
            data-testid="activation-employee"
            autoComplete="off"
            value={employeeCode}
            onChange={event => setEmployeeCode(event.target.value)}
            className={FIELD}
          />
        </label>
        <label className="block text-sm font-medium">
          كود التفعيل
          <input
            data-testid="activation-code"
            inputMode="numeric"
            autoComplete="off"
            maxLength={9}
            value={code}
            onChange={event => setCode(event.target.value)}
            className={FIELD}
          />
        </label>
        <button
          type="submit"
          data-testid="activation-submit"
          disabled={busy || !complete}
          className="h-12 w-full rounded-xl bg-brand font-semibold text-white disabled:bg-slate-200 disabled:text-slate-500"
        >
          {busy ? '...' : 'تفعيل'}
        </button>
      </form>
      <StatusMessage m={message} />
    </>
  )
}
