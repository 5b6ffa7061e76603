import { useEffect, useState } from 'react'
import { useLanguage } from '../foundation/text/language'
import { ltr } from '../foundation/text/ltr'
import { phoneText } from './texts'

/** Eight digits in two groups, as people read them out. */
export const groupedCode = (code: string): string => code.replace(/^(\d{4})(\d{4})$/, '$1 $2')

const clockOf = (seconds: number): string =>
  [Math.floor(seconds / 60), seconds % 60].map(part => String(part).padStart(2, '0')).join(':')

/** How many seconds are left until a moment, second by second. */
export function useSecondsLeft(until: string): number {
  const leftOf = () => Math.max(0, Math.floor((Date.parse(until) - Date.now()) / 1000))
  const [left, setLeft] = useState(leftOf)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another moment begins another countdown
  useEffect(() => {
    setLeft(leftOf())
    const clock = setInterval(() => setLeft(leftOf()), 1000)
    return () => clearInterval(clock)
  }, [until])
  return left
}

/** An activation code, as long as it opens something. */
export function ShownCode({ testId, code, left }: { testId: string; code: string; left: number }) {
  const { lang } = useLanguage()
  return (
    <div className="grid justify-items-center gap-1">
      <strong
        data-testid={testId}
        dir="ltr"
        className={`select-all font-semibold text-3xl tabular-nums tracking-widest ${left > 0 ? '' : 'text-slate-500 line-through'}`}
      >
        {groupedCode(code)}
      </strong>
      {left > 0 ? (
        <span className="text-slate-600 text-sm">
          {phoneText(lang, 'code_expires')} {ltr(clockOf(left))}
        </span>
      ) : (
        <span className="text-rose-800 text-sm">{phoneText(lang, 'code_expired')}</span>
      )}
    </div>
  )
}
