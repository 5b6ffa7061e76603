/*
 * Lets the user pick a work site and edit its rules beside a map. The outer component remembers
 * which site is picked and finds its row; the form copies that row into its own state and builds
 * one rules object from it at each render. The check and the save both read that object, so what
 * was checked is what is sent. The map, the fields and the employee list all work on the same
 * state, so a change in one shows in the others before anything is saved.
 */
import { useState } from 'react'
import type { WorkSite } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { showToast } from '../../foundation/kit/notices/toasts'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { cardCls, inputCls } from '../../foundation/kit/theme'
import { StatusBadge } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { pickLang } from '../../foundation/text/pickLang'
import { useShiftTable } from '../shiftTables'
import { isValidPolygon, SITE_ACCURACY_DEFAULT_M } from '../zoneMath'
import { EmployeesOfZone } from './EmployeesOfZone'
import { siteText } from './texts'
import { SITE_FAULTS, workSiteIssues, ZONE_STATUSES } from './zoneRules'
import { zoneStatus } from './zoneStatus'

/**
 * Imported on demand, which keeps Leaflet out of the code that the rest of the screen needs. The
 * placeholder has the height the map has on narrow screens, so the fields below do not jump there.
 */
const ZoneMap = lazyScreen(
  () => import('./ZoneMap'),
  'ZoneMap',
  () => <div className="h-80" />,
)

/** Where a zone lies, how far it reaches, until when, and for whom: on the map. */
export function ZoneRulesEditor() {
  const { lang } = useLanguage()
  const { exists, rows: sites, updateRow } = useShiftTable('work_sites')
  // Holds the id and not the row, so a saved change shows at once in the status. Picking another
  // site mounts a new form and loses what was typed in the old one, which is why confirmDiscard is
  // asked first.
  const [picked, setPicked] = useState('')
  // Undefined when nothing is picked or the site has been deleted; the form then goes away and the
  // list falls back to its empty option.
  const site = sites.find(({ id }) => id === picked)
  // Stands after the hooks, which React needs in the same order at each render. Only an explicit
  // false hides the section, not a value that is still unknown.
  if (exists === false) return null

  return (
    <section data-testid="zone-rules" className={`${cardCls} p-4`}>
      <h3 className="font-semibold text-base text-slate-900">{siteText(lang, 'zones')}</h3>
      <p className="mt-1 mb-3 max-w-4xl text-slate-600 text-sm leading-6">{siteText(lang, 'zones_hint')}</p>
      <div className="flex flex-wrap items-center gap-3">
        <select
          data-testid="zone-pick"
          aria-label={siteText(lang, 'zone')}
          value={site ? picked : ''}
          onChange={({ target }) => confirmDiscard() && setPicked(target.value)}
          className={`${inputCls} w-72! max-w-full`}
        >
          <option value="">{siteText(lang, 'pick')}</option>
          {sites.map(({ id, name }) => (
            <option key={id} value={id}>
              {name}
            </option>
          ))}
        </select>
        {site && (
          <span data-testid="zone-state" className="text-slate-600 text-sm">
            {siteText(lang, 'status')} <StatusBadge of={ZONE_STATUSES} status={zoneStatus(site, todayISO())} />
          </span>
        )}
      </div>
      {site && <ZoneForm key={site.id} site={site} onSave={rules => updateRow(site.id, rules)} />}
      <p className="mt-3 text-slate-500 text-xs leading-5">{siteText(lang, 'unassigned')}</p>
    </section>
  )
}

interface ZoneFormProps {
  site: WorkSite
  /**
   * Takes only the fields that the form edits, and resolves to false when they were not saved.
   */
  onSave: (rules: Partial<WorkSite>) => Promise<boolean>
}

/**
 * The site gives the state its first values only, so a later change to the same row does not
 * overwrite what is being typed. The form starts afresh for another site because the parent sets
 * the id as its key.
 */
function ZoneForm({ site, onSave }: ZoneFormProps) {
  const { lang } = useLanguage()
  const { rows: employees } = useSharedTable('employees')
  // Latitude and longitude are kept together, as a click on the map moves both.
  const [{ lat, lng }, setCentre] = useState({ lat: site.lat, lng: site.lng })
  // Numbers stay text while they are typed, so a field can be empty or half done. A radius that is
  // missing or 0 starts from the default.
  const [radius, setRadius] = useState(String(site.radius_m || SITE_ACCURACY_DEFAULT_M))
  const [tempRadius, setTempRadius] = useState(String(site.temp_radius_m ?? ''))
  const [tempUntil, setTempUntil] = useState(site.temp_until)
  const [validFrom, setValidFrom] = useState(site.valid_from)
  const [validTo, setValidTo] = useState(site.valid_to)
  // A missing list is edited as an empty one and turned back into null in rules; both mean that
  // nobody in particular is chosen.
  const [employeeIds, setEmployeeIds] = useState(site.employee_ids ?? [])
  const [notes, setNotes] = useState(site.notes ?? '')
  // The centre and the reach of a shape follow from its corners.
  const hasShape = isValidPolygon(site.polygon)

  // Empty fields become null. The end date of the temporary radius depends on that radius: with
  // 300 and a date both are kept, but once the radius is emptied the date is dropped too, even if
  // it still stands in its field.
  const rules = {
    lat,
    lng,
    radius_m: num(radius),
    temp_radius_m: tempRadius ? num(tempRadius) : null,
    temp_until: tempRadius ? tempUntil || null : null,
    valid_from: validFrom || null,
    valid_to: validTo || null,
    employee_ids: employeeIds.length > 0 ? employeeIds : null,
    notes: notes.trim() || null,
  }

  // The shape is added for the check alone. It is not part of rules, so saving here leaves the
  // corners as they are.
  function check() {
    const issue = workSiteIssues({ ...rules, polygon: site.polygon })
    // Without an issue the falsy value itself is returned, and the form has no message to show.
    return issue && pickLang(SITE_FAULTS[issue], lang)
  }

  async function save() {
    // The result is handed back to the form, and the message of success appears only when the row
    // was really stored.
    const saved = await onSave(rules)
    if (saved) showToast(siteText(lang, 'saved'), 'success')
    return saved
  }

  return (
    <Form
      id="zone"
      minor
      recordName={null}
      saveLabel={siteText(lang, 'save')}
      onSave={save}
      check={check}
      className="mt-3"
    >
      <div className="mb-3 grid gap-x-5 gap-y-4 lg:grid-cols-2">
        <ZoneMap
          zone={{ lat, lng }}
          radius={num(radius)}
          tempRadius={num(tempRadius)}
          polygon={site.polygon}
          onPick={(pickedLat, pickedLng) => {
            // With a shape, a click on the map is ignored, and the radius is read-only for the
            // same reason: a centre moved by hand would no longer fit the corners.
            if (!hasShape) setCentre({ lat: pickedLat, lng: pickedLng })
          }}
        />
        <div className="min-w-0">
          {/* Tells the form of a centre that was only moved. */}
          <input type="hidden" value={`${lat} ${lng}`} />
          <div className="grid grid-cols-2 gap-x-4">
            <FieldLabel label={siteText(lang, 'radius')}>
              <AmountInput data-testid="zone-radius" value={radius} onText={setRadius} readOnly={hasShape} required />
            </FieldLabel>
            <FieldLabel label={siteText(lang, 'temp_radius')}>
              <AmountInput data-testid="zone-temp" value={tempRadius} onText={setTempRadius} />
            </FieldLabel>
            <FieldLabel label={siteText(lang, 'temp_until')} className="col-span-full">
              <DateInput
                data-testid="zone-temp-until"
                value={tempUntil}
                onChange={({ target }) => setTempUntil(target.value)}
              />
            </FieldLabel>
            <FieldLabel label={siteText(lang, 'valid_from')}>
              <DateInput value={validFrom} onChange={({ target }) => setValidFrom(target.value)} />
            </FieldLabel>
            <FieldLabel label={siteText(lang, 'valid_to')}>
              <DateInput value={validTo} onChange={({ target }) => setValidTo(target.value)} />
            </FieldLabel>
          </div>
          <EmployeesOfZone employees={employees} chosen={employeeIds} onChange={setEmployeeIds} />
          <FieldLabel label={siteText(lang, 'notes')}>
            <input value={notes} onChange={({ target }) => setNotes(target.value)} className={inputCls} />
          </FieldLabel>
        </div>
      </div>
    </Form>
  )
}
