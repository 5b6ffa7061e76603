import { useState } from 'react'
import { confirmDiscard } from '../foundation/forms/unsavedGuard'
import type { HubScreenProps } from '../foundation/kit/screens/hub'
import { TabBar } from '../foundation/kit/screens/TabBar'
import { useLanguage } from '../foundation/text/language'
import { DeviceAuditLog } from './DeviceAuditLog'
import { DevicesPanel } from './DevicesPanel'
import { OfficialHolidays } from './OfficialHolidays'
import { SupervisorsPanel } from './SupervisorsPanel'
import { phoneText } from './texts'

const SECTIONS = { devices: DevicesPanel, audit: DeviceAuditLog, sup: SupervisorsPanel, holidays: OfficialHolidays }
const KEYS = ['devices', 'audit', 'sup', 'holidays'] as const
const sectionOf = (key: string) => KEYS.find(known => known === key) ?? 'devices'

/** The employees' phones: whose is bound, what was done with them, and what else the app needs to know. */
export function MobileAppTab({ focus }: Pick<HubScreenProps, 'focus'>) {
  const { lang } = useLanguage()
  const [key, setKey] = useState(() => sectionOf(focus))
  const Section = SECTIONS[key]
  return (
    <div data-testid="mob-tab" className="grid grid-cols-1 gap-1.5">
      <TabBar
        label={phoneText(lang, 'sections')}
        testId="mob-sub"
        tabs={KEYS.map(section => ({ key: section, label: phoneText(lang, section) }))}
        selected={key}
        onSelect={next => confirmDiscard() && setKey(sectionOf(next))}
      />
      <Section />
    </div>
  )
}
