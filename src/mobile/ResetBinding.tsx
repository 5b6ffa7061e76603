import { useState } from 'react'
import { SECONDARY } from './pieces'

/** Makes the phone nobody's, which only a new code from the office undoes: so it asks first. */
export function ResetBinding({ onReset }: { onReset: () => void }) {
  const [asks, setAsks] = useState(false)
  if (!asks) {
    return (
      <button type="button" data-testid="binding-reset" onClick={() => setAsks(true)} className={`${SECONDARY} w-full`}>
        مسح الربط وإعادة التفعيل
      </button>
    )
  }
  return (
    <div className="grid grid-cols-2 gap-2 rounded-xl bg-amber-50 p-3">
      <p role="alert" className="col-span-2 text-sm leading-6 text-amber-950">
        يكفي عادةً ضبط وقت الهاتف على «تلقائي» ثم إعادة المحاولة. إن مسحت الربط فلن يعمل التطبيق إلا بكود جديد من الموارد
        البشرية.
      </p>
      <button type="button" data-testid="binding-keep" onClick={() => setAsks(false)} className={SECONDARY}>
        رجوع
      </button>
      <button
        type="button"
        data-testid="binding-reset-sure"
        onClick={onReset}
        className={`${SECONDARY} text-rose-700!`}
      >
        مسح الربط
      </button>
    </div>
  )
}
