import { useState } from 'react'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { TabBar } from '../../foundation/kit/screens/TabBar'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { SelfPunch } from './SelfPunch'
import { SHIFT_SECTIONS } from './shiftSections'
import { checkInText } from './texts'

/** Who works when and where, what a month comes to, and a check-in for whoever sits here. */
export function ShiftsOvertimeTab({ focus }: Partial<Pick<HubScreenProps, 'focus'>>) {
  const { lang } = useLanguage()
  const missing = useTableExists('work_shifts') === false
  const sections = SHIFT_SECTIONS.filter(({ Screen, needsShifts }) => Screen && !(missing && needsShifts))
  const [key, setKey] = useState(focus || 'sheet')
  const shown = sections.find(section => section.key === key) ?? sections[0]
  const { Screen } = shown
  return (
    <div data-testid="shifts-tab" className="grid grid-cols-1 gap-1.5">
      {missing ? (
        <Notice tone="info" testId="shifts-notenabled">
          {fillTemplate(checkInText(lang, 'not_enabled'), { file: ltr('20261016500000_attendance_shifts.sql') })}
        </Notice>
      ) : (
        <SelfPunch />
      )}
      <TabBar
        label={checkInText(lang, 'sections')}
        testId="shifts-sec"
        tabs={sections.map(section => ({ key: section.key, label: checkInText(lang, section.key) }))}
        selected={shown.key}
        onSelect={next => confirmDiscard() && setKey(next)}
      />
      {Screen && <Screen />}
    </div>
  )
}
