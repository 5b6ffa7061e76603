/*
 * Shows one section of the work with terminals at a time and holds the data these sections share.
 * The devices are loaded once here and handed down, as are the numbers linked to nobody, which are
 * asked for again after an import or a new link. Where the table of devices doesn't exist, a
 * notice and the list of connectors take the place of everything else.
 */
import { useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Notice } from '../../foundation/kit/notices/Notice'
import { Segments } from '../../foundation/kit/Segments'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import type { ShiftsInForce } from '../useShiftsInForce'
import { ConnectorRegistry } from './ConnectorRegistry'
import { DeviceList } from './DeviceList'
import { silentDevices } from './deviceBrands'
import { PunchExceptions } from './PunchExceptions'
import { PunchImport } from './PunchImport'
import { PunchProcess } from './PunchProcess'
import { terminalText } from './texts'

/**
 * The order is that of the tabs. Each key also names a text, as devices does sec_devices, so a new
 * one needs its text and a branch in the markup below.
 */
const SECTIONS = ['devices', 'import', 'process', 'exceptions', 'connectors'] as const

/** The fingerprint terminals, and the way from what is pressed on them to days of attendance. */
export function DeviceAttendancePanel({ shifts }: { shifts: ShiftsInForce }) {
  const { lang } = useLanguage()
  const [section, setSection] = useState<(typeof SECTIONS)[number]>('devices')
  const source = useOptionalTenantTable('att_devices')
  // Only a plain false counts as missing, so the notice doesn't show while the answer is still
  // open.
  const missing = source.exists === false
  const unlinked = useFigures('att_unlinked', missing ? null : {})

  const silent = silentDevices(source.rows, Date.now())
  // The number on the exceptions tab: 3 unlinked numbers and 2 silent devices make 5. Figures that
  // haven't come yet count as none.
  const open = (unlinked.figures?.length ?? 0) + silent.length
  // Overrules the chosen section without changing it.
  const shown = missing ? 'connectors' : section
  return (
    <div data-testid="devices-panel" className="grid grid-cols-1 gap-3">
      <div className="flex">
        <Segments
          label={terminalText(lang, 'sections')}
          testId="dev-sec"
          options={SECTIONS.map(key => ({
            key,
            label: terminalText(lang, `sec_${key}`) + (key === 'exceptions' && open > 0 ? ` (${open})` : ''),
          }))}
          selected={shown}
          onSelect={next => confirmDiscard() && setSection(next)}
        />
      </div>
      {missing && (
        <Notice tone="info" testId="devices-notenabled">
          {fillTemplate(terminalText(lang, 'not_enabled'), { file: ltr('65_attendance_devices.sql') })}
        </Notice>
      )}
      {shown === 'devices' && <DeviceList source={source} />}
      {shown === 'import' && <PunchImport devices={source.rows} onImported={unlinked.retry} />}
      {shown === 'process' && <PunchProcess devices={source.rows} shifts={shifts} />}
      {shown === 'exceptions' && (
        <PunchExceptions
          devices={source.rows}
          silent={silent}
          staffSince={shifts.staffSince}
          unlinked={unlinked.figures ?? []}
          onLinked={unlinked.retry}
        />
      )}
      {shown === 'connectors' && <ConnectorRegistry />}
    </div>
  )
}
