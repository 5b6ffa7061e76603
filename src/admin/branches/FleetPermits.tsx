/*
 * Lists the permits of vehicles and drivers, counts them by validity, and creates, changes or
 * deletes them. The permits table carries the list, while the vehicles table only supplies the
 * plates and the vehicle field of the form. Whether a permit is valid is worked out from its end
 * date and today, by the same expiryState for the figures on top and for the chip in each row.
 * Saves and deletions go through the actions that come with the permits table.
 */
import { FileCheck } from 'lucide-react'
import { useMemo } from 'react'
import type { VehiclePermit } from '../../foundation/backend/schema'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField, FormValues } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, textOf } from '../../foundation/text/numbers'
import { expiryState } from './dueDates'
import {
  chipColumn,
  expiryChip,
  expiryFigures,
  PLATE_COLUMN,
  useBranchField,
  useBranchTable,
  useManaging,
  vehicleField,
  type WithPlate,
} from './registers'
import { branchText } from './texts'
import { BRANCH_VOCAB, SQL_BRANCH_FLEET } from './vocabulary'

/** Where vehicles and drivers may go, and until when. */
export function FleetPermits() {
  // A string, so the memos that depend on it keep their result from render to render until the day
  // changes.
  const today = todayISO()
  const { lang } = useLanguage()
  const { canManage, editing } = useManaging<Permit>()
  // Besides the rows, `source` keeps the list state and the write actions. The screen gets
  // `listed` instead of these bare rows.
  const { exists, rows, ...source } = useBranchTable('vehicle_permits')
  const { rows: vehicles } = useBranchTable('vehicles')
  const branch = useBranchField()

  // Kept stable because both the form fields and the listed rows depend on it: a new object at
  // each render would rebuild them each time.
  const vehicle = useMemo(() => vehicleField(vehicles), [vehicles])
  const fields = useMemo(
    () => [branch.field, PERMIT_TYPE, vehicle.field, ...PERMIT_FIELDS] satisfies CrudField<Permit>[],
    [branch.field, vehicle],
  )
  const columns = useMemo(() => [branch.column, ...permitColumns(lang, today)], [branch.column, lang, today])
  // Runs again when the vehicles change, so permits that were loaded before the vehicles still get
  // their plates.
  const listed = useMemo(() => rows.map(vehicle.withPlate), [rows, vehicle])
  // Counts all loaded permits, whatever is searched for on the screen. With end dates that give
  // 'ok', 'ok' and 'expired', count('ok') is 2 and count('soon') is 0.
  const count = (key: 'ok' | 'soon' | 'expired') =>
    rows.filter(({ valid_to }) => expiryState(valid_to, today).key === key).length

  return (
    <CrudListScreen
      id="fl-permit"
      title={{
        ar: 'التصاريح (دخول مكة، موسم الحج وغيرها)',
        en: 'Permits (Makkah entry, Hajj season, others)',
      }}
      subtitle={{
        ar: 'سجّل تصاريح المركبات والسائقين وصلاحيتها لتعرف قبل الموسم ما ينتهي. للمتابعة فقط، بلا ربط مع المنصات الحكومية.',
        en: 'Record vehicle and driver permits and their validity to know before the season what is expiring. Tracking only; there is no link to government platforms.',
      }}
      belongs={{
        ar: 'سجّل تصاريح المركبات والسائقين ليتنبّه النظام قبل انتهائها.',
        en: 'Record the permits of vehicles and drivers, and you are warned before they expire.',
      }}
      newLabel={{ ar: 'تصريح جديد', en: 'New permit' }}
      notEnabled={exists === false}
      sqlFile={SQL_BRANCH_FLEET}
      {...listState(source)}
      kpis={[
        { id: 'valid', icon: FileCheck, label: branchText(lang, 'valid'), value: formatInt(count('ok')) },
        ...expiryFigures(count('soon'), count('expired'), lang),
      ]}
      canCreate={canManage}
      fields={fields}
      validate={checkPermit}
      rows={listed}
      columns={columns}
      searchKeys={['permit_no', 'driver_name', 'zone']}
      exportName="permits"
      rowActions={editing}
      onSave={(permit, row) => (row ? source.updateRow(row.id, permit) : source.insertRow(permit))}
      onDelete={canManage ? ({ id }) => source.deleteRow(id) : undefined}
    />
  )
}

/**
 * Dates in ISO form sort as text, so no parsing is needed. A start on the 10th with an end on the
 * 1st of the same month is refused; start and end on the same day pass. Without a start there is
 * nothing to compare.
 */
const checkPermit = ({ valid_from, valid_to }: FormValues) =>
  valid_from && textOf(valid_to) < textOf(valid_from)
    ? { ar: 'النهاية قبل البداية.', en: 'End is before start.' }
    : null

const DRIVER = { ar: 'السائق', en: 'Driver' }

const PERMIT_TYPE = {
  key: 'permit_type',
  label: { ar: 'نوع التصريح', en: 'Permit type' },
  type: 'select',
  required: true,
  options: optionsOf(BRANCH_VOCAB.permit),
  default: 'makkah_entry',
} as const

const PERMIT_FIELDS = [
  { key: 'driver_name', label: DRIVER },
  { key: 'permit_no', label: { ar: 'رقم التصريح', en: 'Permit no.' } },
  { key: 'zone', label: { ar: 'النطاق / المنطقة', en: 'Zone / area' } },
  { key: 'valid_from', label: { ar: 'صالح من', en: 'Valid from' }, type: 'date' },
  { key: 'valid_to', label: { ar: 'صالح إلى', en: 'Valid to' }, type: 'date', required: true },
  { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
] satisfies CrudField<VehiclePermit>[]

/**
 * The stored permit plus the plate that withPlate adds. The plate is for showing and is not a
 * field of the form.
 */
type Permit = WithPlate<VehiclePermit>

/**
 * Needs the language for its texts and today for the state chip, and so has to be called again
 * when either changes.
 */
const permitColumns = (lang: Lang, today: string): ReportColumn<Permit>[] => [
  {
    key: 'permit_type',
    label: { ar: 'النوع', en: 'Type' },
    text: ({ permit_type }) => BRANCH_VOCAB.permit[permit_type][lang],
  },
  PLATE_COLUMN,
  { key: 'driver_name', label: DRIVER },
  { key: 'permit_no', label: { ar: 'الرقم', en: 'No.' }, ltr: true, strong: true },
  { key: 'valid_to', label: { ar: 'ينتهي', en: 'Ends' }, type: 'date' },
  chipColumn('state', { ar: 'الحالة', en: 'State' }, ({ valid_to }) => [
    expiryChip(expiryState(valid_to, today), lang),
  ]),
]
