import { useLanguage } from '../foundation/text/language'
import { useWorkspace } from '../foundation/workspace'
import { attendanceText } from './texts'

/** Says why whoever reads a sheet isn't in it. */
export function OwnDaysNote() {
  const { lang } = useLanguage()
  const { acting } = useWorkspace()
  if (!acting) return null
  return (
    <p data-testid="att-own" className="px-1 text-slate-600 text-sm">
      {attendanceText(lang, 'own')}
    </p>
  )
}
