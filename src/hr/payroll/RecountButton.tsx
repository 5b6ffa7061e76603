import { useState } from 'react'
import type { DayRecounts } from '../../attendance/sheet/daysBeforeRules'
import { sheetText } from '../../attendance/sheet/texts'
import { attendanceText } from '../../attendance/texts'
import { storeDays } from '../../attendance/useDays'
import { ConfirmButton } from '../../foundation/forms/ConfirmButton'
import { showToast } from '../../foundation/kit/notices/toasts'
import { ProgressLine } from '../../foundation/kit/ProgressLine'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { oneDecimal } from '../../foundation/text/numbers'
import { payrollText } from './texts'

interface RecountButtonProps {
  recounts: DayRecounts
  /** Who presses it. */
  actor: string
  onCounted: () => Promise<void>
}

/** Counts days anew, and says before what comes of it: only the user knows whether their shift held before it was entered. */
export function RecountButton({ recounts: { minutes, toSave }, actor, onCounted }: RecountButtonProps) {
  const { lang } = useLanguage()
  const [progress, setProgress] = useState<{ done: number; total: number }>()
  const outcome = (['overtime', 'late'] as const).flatMap(kind => {
    const { now, anew } = minutes[kind]
    const hours = { now: oneDecimal(now / 60), anew: oneDecimal(anew / 60) }
    return now === anew ? [] : fillTemplate(payrollText(lang, `recount_${kind}`), hours)
  })

  async function countAnew() {
    const { days, refused } = toSave()
    for (const why of new Set(refused.map(day => day.why))) showToast(attendanceText(lang, why))
    const onDone = (done: number) => setProgress({ done, total: days.length })
    const answers = days.length > 0 ? await storeDays(days, actor, { onDone }) : null
    if (!answers) return
    const saved = answers.filter(day => day.saved).length
    if (saved < answers.length) showToast(attendanceText(lang, 'changed'))
    await onCounted()
    if (saved > 0) showToast(fillCounts(payrollText(lang, 'recounted'), { n: saved }), 'success')
  }

  return (
    <>
      <ConfirmButton
        testId="payroll-recount"
        label={payrollText(lang, 'recount')}
        question={outcome.join(' ')}
        onConfirm={countAnew}
      />
      {progress && <ProgressLine {...progress} text={fillTemplate(sheetText(lang, 'saving'), progress)} />}
    </>
  )
}
