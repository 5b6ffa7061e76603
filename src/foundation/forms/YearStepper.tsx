/*
 * Lets a year be stepped by two buttons or typed. The caller owns the year; what is held here is
 * the text being typed, which covers it until the field is left.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { iconBtnCls, inputCls } from '../kit/theme'
import { useLanguage } from '../text/language'

interface YearStepperProps {
  year: number
  onYear: (year: number) => void
}

export function YearStepper({ year, onYear }: YearStepperProps) {
  const { t } = useLanguage()
  // What is typed is no year until its fourth digit.
  const [typed, setTyped] = useState<string | null>(null)

  function take(text: string) {
    setTyped(text)
    // Four digits without a leading zero: while "2025" is typed, "2", "20" and "202" stay in the
    // field, and the fourth key reports 2025.
    if (/^[1-9]\d{3}$/.test(text)) onYear(Number(text))
  }
  // Counts from the caller's year, not from a half-typed text.
  const step = (years: number) => () => onYear(year + years)

  return (
    <div className="flex items-center gap-1">
      <button type="button" aria-label="-" onClick={step(-1)} className={iconBtnCls}>
        <ChevronLeft aria-hidden className="size-5 rtl:rotate-180" />
      </button>
      <input
        type="number"
        aria-label={t('year')}
        value={typed ?? year}
        onChange={({ target }) => take(target.value)}
        onBlur={() => setTyped(null)}
        className={`${inputCls} w-20! text-center`}
      />
      <button type="button" aria-label="+" onClick={step(1)} className={iconBtnCls}>
        <ChevronRight aria-hidden className="size-5 rtl:rotate-180" />
      </button>
    </div>
  )
}
