/*
 * Lists the work sites and supplies the form that creates and changes them. Rows come from the
 * work_sites table, get their corners as text, and go to CrudListScreen together with the fields
 * and columns defined below. On the way back the typed values pass through enteredSite, first to
 * show a fault and again to build what is stored. The toolbar offers a second way in, through the
 * user's own position.
 */
import { MapPin } from 'lucide-react'
import { useMemo } from 'react'
import type { WorkSite } from '../../foundation/backend/schema'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type StatusTable, statusColumn } from '../../foundation/records/statuses'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { registerActions, SQL_SHIFTS } from '../registers'
import { useShiftTable } from '../shiftTables'
import { polygonToText, SITE_ACCURACY_DEFAULT_M } from '../zoneMath'
import { AddMyLocation } from './AddMyLocation'
import { enteredSite } from './enteredSite'
import { parseMapsLink } from './mapsLink'
import { siteText } from './texts'

/**
 * A stored site with its shape written out as text. The text is derived from polygon and is not
 * saved under its own name.
 */
interface ListedSite extends WorkSite {
  /** One a line, as the form takes them. */
  corners: string
}

/**
 * The two keys are not stored either; siteColumns derives them from the active flag.
 */
const STATUSES: StatusTable<'on' | 'off'> = {
  on: { ar: 'نشط', en: 'Active', tone: 'good' },
  off: { ar: 'موقوف', en: 'Off', tone: 'none' },
}

/** The places where phones check in. */
export function WorkSitesPanel() {
  const { lang } = useLanguage()
  const { exists, rows: sites, ...source } = useShiftTable('work_sites')
  // The form edits the shape in a text area, so the polygon is written out for every row, and
  // again only when the rows change.
  const listed = useMemo(() => sites.map(site => ({ ...site, corners: polygonToText(site.polygon) })), [sites])
  const columns = useMemo(() => siteColumns(lang), [lang])

  return (
    <CrudListScreen
      id="sites"
      title={{ ar: 'مواقع العمل (السياج الجغرافي)', en: 'Work sites (geofence)' }}
      subtitle={{
        ar: 'عند تسجيل أي موقع نشط، يُقبل تسجيل الحضور من جوال الموظف فقط إذا كان داخل نطاق الموقع. بدون مواقع لا يُشترط الموقع. لإضافة موقع: افتح المكان في خرائط قوقل وانسخ الرابط من شريط العنوان والصقه، أو اضغط "إضافة موقعي الحالي" وأنت في المكان.',
        en: 'Once a site is active, phone check-in is accepted only inside its radius. With no sites, location is not required. To add one: open the place in Google Maps, copy the link from the address bar and paste it, or press "Add my location" while you are there.',
      }}
      belongs={{
        ar: 'حدّد أين يسجّل الموظفون حضورهم بالجوال.',
        en: 'Set where employees may check in by phone.',
      }}
      newLabel={{ ar: 'موقع جديد', en: 'New site' }}
      notEnabled={exists === false}
      sqlFile={SQL_SHIFTS}
      {...listState(source)}
      extraToolbar={<AddMyLocation />}
      kpis={[
        {
          id: 'active',
          icon: MapPin,
          label: siteText(lang, 'active_sites'),
          value: formatInt(sites.filter(({ active }) => active).length),
        },
      ]}
      fields={FIELDS}
      validate={values => {
        // enteredSite answers with either a fault or the values of a place, told apart by the key.
        const site = enteredSite(values)
        return 'fault' in site ? site.fault : null
      }}
      rows={listed}
      columns={columns}
      searchKeys={['name']}
      exportName="work-sites"
      rowActions={registerActions(source.updateRow, ({ name }: ListedSite) => name)}
      onSave={async ({ name, max_accuracy_m, edge_buffer_m }, site, values) => {
        // Worked out again from the same values, because validate hands on only the fault and not
        // the place.
        const place = enteredSite(values)
        // Tells the screen that nothing was saved. The check also lets the compiler know that
        // place is a site from here on.
        if ('fault' in place) return false
        // The place is spread last, so what enteredSite worked out wins over a field of the same
        // name. An empty edge buffer is stored as 0, in line with the default its label promises,
        // while the accuracy limit is passed on as it was entered.
        const entered = { name, max_accuracy_m, edge_buffer_m: edge_buffer_m ?? 0, ...place }
        // Only a new site is made active here. An edit leaves the flag out, so a site that was
        // switched off stays off when its name or radius is changed.
        return site ? source.updateRow(site.id, entered) : source.insertRow({ ...entered, active: true })
      }}
      onDelete={({ id }) => source.deleteRow(id)}
    />
  )
}

/**
 * The link and the corners are marked as not stored: the first only fills in other fields, and the
 * second is text from which enteredSite can make a shape.
 */
const FIELDS = [
  { key: 'name', label: { ar: 'اسم الموقع', en: 'Site name' }, required: true },
  {
    key: 'link',
    stored: false,
    label: {
      ar: 'رابط خرائط قوقل أو الإحداثيات (يملأ الخانتين التاليتين)',
      en: 'Google Maps link or coordinates (fills the two fields below)',
    },
    // Runs on what is typed or pasted into the link field, and fill writes into the other fields
    // of the form.
    onChange: (typed, fill) => {
      const found = parseMapsLink(String(typed))
      // Text that cannot be read as a place changes nothing, so coordinates entered before survive
      // a half-typed link.
      if ('lat' in found) fill({ ...found })
    },
  },
  { key: 'lat', label: { ar: 'خط العرض (Latitude)', en: 'Latitude' }, type: 'number' },
  { key: 'lng', label: { ar: 'خط الطول (Longitude)', en: 'Longitude' }, type: 'number' },
  {
    key: 'radius_m',
    type: 'number',
    default: SITE_ACCURACY_DEFAULT_M,
    label: { ar: 'النطاق بالمتر (يُستعمل إن لم ترسم شكلًا)', en: 'Radius (m, used when no shape is drawn)' },
  },
  {
    key: 'corners',
    stored: false,
    type: 'textarea',
    label: {
      ar: 'شكل المنطقة بالزوايا (اختياري): كل زاوية في سطر «خط العرض, خط الطول»، 3 زوايا فأكثر، ويحلّ محل الدائرة',
      en: 'Zone shape by corners (optional): one "lat, lng" per line, 3+ corners; replaces the circle',
    },
  },
  {
    key: 'max_accuracy_m',
    type: 'number',
    label: {
      ar: 'أقصى خطأ مقبول لإشارة GPS بالمتر (افتراضي 150)',
      en: 'Max accepted GPS error in metres (default 150)',
    },
  },
  {
    key: 'edge_buffer_m',
    type: 'number',
    label: {
      ar: 'هامش سماح خارج الحدود بالمتر (افتراضي 0)',
      en: 'Tolerance outside the border in metres (default 0)',
    },
  },
] satisfies CrudField<ListedSite>[]

/**
 * A function of the language, because the unit of the radius and the status are put into words
 * here.
 */
const siteColumns = (lang: Lang): ReportColumn<ListedSite>[] => [
  { key: 'name', label: { ar: 'الموقع', en: 'Site' }, strong: true },
  {
    key: 'lat',
    label: { ar: 'الإحداثيات', en: 'Coordinates' },
    ltr: true,
    // Latitude first, in the order the corners are typed too; the column is set left to right so
    // that Arabic text around it does not swap the pair.
    text: ({ lat, lng }) => `${lat}, ${lng}`,
  },
  {
    key: 'radius_m',
    label: { ar: 'النطاق', en: 'Radius' },
    text: ({ radius_m }) => fillTemplate(siteText(lang, 'metres'), { n: formatInt(radius_m) }),
  },
  statusColumn(STATUSES, lang, ({ active }) => (active ? 'on' : 'off')),
]
