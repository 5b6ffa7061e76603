import { useLanguage } from '../foundation/text/language'
import type { WorkedMinutes } from './attendanceDay'
import { attendanceText } from './texts'

/** What the times of a day come to: "Late 25m", or that all is well. */
export function DayResult({ minutes, testId }: { minutes?: WorkedMinutes; testId: string }) {
  const { lang } = useLanguage()
  const parts = (['late', 'early', 'overtime'] as const).filter(key => minutes?.[key])
  return (
    <span data-testid={testId} className="text-slate-600 text-xs">
      {!minutes
        ? '—'
        : parts.length === 0
          ? attendanceText(lang, 'on_time')
          : parts.map(key => (
              <span key={key} className={`me-2 whitespace-nowrap ${key === 'overtime' ? '' : 'text-amber-800'}`}>
                {attendanceText(lang, key)} {minutes[key]}
                {lang === 'ar' ? ' ' : ''}
                {attendanceText(lang, 'minutes')}
              </span>
            ))}
    </span>
  )
}
