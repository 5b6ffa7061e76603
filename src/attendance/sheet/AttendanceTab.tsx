import { useState } from 'react'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { TabBar } from '../../foundation/kit/screens/TabBar'
import { useLanguage } from '../../foundation/text/language'
import { DeviceAttendancePanel } from '../terminals/DeviceAttendancePanel'
import { useShiftsInForce } from '../useShiftsInForce'
import { DaySheet } from './DaySheet'
import { MonthGrid } from './MonthGrid'
import { PasteImport } from './PasteImport'
import { sheetText } from './texts'

const VIEWS = { day: DaySheet, grid: MonthGrid, import: PasteImport, devices: DeviceAttendancePanel }
type View = keyof typeof VIEWS
const VIEW_KEYS = Object.keys(VIEWS) as View[]

/** Attendance as human resources record it: by the day, by the month, from a spreadsheet, and from terminals. */
export function AttendanceTab({ focus }: Pick<HubScreenProps, 'focus'>) {
  const { lang } = useLanguage()
  const [view, setView] = useState<View>('day')
  const shifts = useShiftsInForce()
  const Shown = VIEWS[view]
  return (
    <div data-testid="attendance-tab" className="grid grid-cols-1 gap-1.5">
      <TabBar
        label={sheetText(lang, 'views')}
        testId="att-view"
        tabs={VIEW_KEYS.map(key => ({ key, label: sheetText(lang, `view_${key}`) }))}
        selected={view}
        onSelect={next => confirmDiscard() && setView(next as View)}
      />
      {shifts.onRetry ? <NotLoaded id="att" onRetry={shifts.onRetry} /> : <Shown shifts={shifts} day={focus} />}
    </div>
  )
}
