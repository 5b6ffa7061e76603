import { useLanguage } from '../foundation/text/language'
import { hoursText } from './registers'
import { attendanceText } from './texts'
import type { ShiftOfDay } from './workShift'

/** A shift with its hours on a day. */
export function ShiftName({ shift }: { shift: (ShiftOfDay & { name: string }) | null }) {
  const { lang } = useLanguage()
  if (!shift) return <span className="text-slate-500">{attendanceText(lang, 'no_shift')}</span>
  return (
    <span className="block text-slate-600 text-xs leading-4">
      <span className="block max-w-40 truncate">{shift.name}</span>
      <span className="whitespace-nowrap">{hoursText(shift.start_time, shift.end_time, lang)}</span>
    </span>
  )
}
