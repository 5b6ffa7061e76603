/*
 * Lists the vehicles with their driver, odometer and open needs, and edits them. Besides the
 * vehicles it reads their latest services and the permits, and from all three works out the alerts
 * that are counted on top. The chips in each row are worked out separately, from that vehicle's
 * documents and services alone. Nothing of this is stored, so a change to a vehicle, a service or
 * a permit shows as soon as its rows are loaded again.
 */
import { CalendarClock, CalendarX, Truck, Wrench } from 'lucide-react'
import { useMemo } from 'react'
import type { Vehicle, VehicleMaintenance } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { formatInt, toLatinDigits } from '../../foundation/text/numbers'
import { expiringDocuments, fleetAlerts, levelOf, maintenanceDue, odometerQuestion, servicesByVehicle } from './fleet'
import { type Chip, chipColumn, isBlank, LEVEL_TONES, useBranchField, useBranchTable, useManaging } from './registers'
import { branchText } from './texts'
import { BRANCH_VOCAB, SQL_BRANCH_FLEET } from './vocabulary'

/**
 * One shared empty list. A fresh [] at each render would count as a changed dependency and make
 * the memos below run every time.
 */
const NO_SERVICES: VehicleMaintenance[] = []

/** The vehicles of all branches, and what each needs. */
export function FleetVehicles() {
  const today = todayISO()
  const { lang } = useLanguage()
  const { canManage, editing } = useManaging<Vehicle>()
  const { exists, rows, ...source } = useBranchTable('vehicles')
  // The question stays null until the vehicles table is known to exist.
  const { figures: services } = useFigures('latest_vehicle_services', exists ? {} : null)
  const { rows: permits } = useBranchTable('vehicle_permits')
  const branch = useBranchField()

  // Until the services arrive, the alerts are worked out from documents and permits, with no
  // service known for any vehicle.
  const maintenance = services ?? NO_SERVICES
  // Covers the whole fleet at once. Permits go in as well, so the counts on top can be higher than
  // the number of chips in the rows.
  const alerts = useMemo(
    () => fleetAlerts({ vehicles: rows, maintenance, permits, today }),
    [rows, maintenance, permits, today],
  )
  const fields = useMemo(() => [branch.field, ...VEHICLE_FIELDS] satisfies CrudField<Vehicle>[], [branch.field])
  // The services are grouped by vehicle inside the memo, so the grouping is redone only when they,
  // the language, the day or the branch column change.
  const columns = useMemo(() => {
    // Takes the plate off the front so that the branch can go second. It relies on vehicleColumns
    // returning the plate first.
    const [plate, ...others] = vehicleColumns(lang, servicesByVehicle(maintenance), today)
    return [plate, branch.column, ...others]
  }, [branch.column, lang, maintenance, today])
  // Counts the loaded rows, not those left by a search or a status filter.
  const withStatus = (status: Vehicle['status']) => formatInt(rows.filter(row => row.status === status).length)
  // The upcoming figure is what remains: 7 alerts with 2 red ones leave 5. An alert thus counts in
  // exactly one of the two figures.
  const red = alerts.filter(({ level }) => level === 'red').length

  return (
    <CrudListScreen
      id="fl-veh"
      title={{ ar: 'المركبات', en: 'Vehicles' }}
      subtitle={{
        ar: 'بيانات المركبة والسائق والاستمارة والتأمين والفحص وبطاقة التشغيل، مع تنبيهات الانتهاء.',
        en: 'Vehicle details, driver, registration, insurance, inspection and operating card with expiry alerts.',
      }}
      belongs={{
        ar: 'أضف المركبات ليتنبّه النظام قبل انتهاء استمارتها وتأمينها وفحصها.',
        en: 'Add vehicles, and you are warned before their registration, insurance and inspection expire.',
      }}
      newLabel={{ ar: 'مركبة جديدة', en: 'New vehicle' }}
      notEnabled={exists === false}
      sqlFile={SQL_BRANCH_FLEET}
      {...listState(source)}
      kpis={[
        { id: 'active', icon: Truck, label: branchText(lang, 'active_vehicles'), value: withStatus('active') },
        { id: 'workshop', icon: Wrench, label: branchText(lang, 'in_maintenance'), value: withStatus('maintenance') },
        {
          id: 'red',
          icon: CalendarX,
          label: branchText(lang, 'red_alerts'),
          value: formatInt(red),
          warn: red > 0,
        },
        {
          id: 'amber',
          icon: CalendarClock,
          label: branchText(lang, 'upcoming_alerts'),
          value: formatInt(alerts.length - red),
        },
      ]}
      canCreate={canManage}
      fields={fields}
      validate={({ plate_no, year }) => {
        // Checked before the year, so that with both wrong the plate is reported first.
        if (isBlank(plate_no)) return { ar: 'أدخل رقم اللوحة.', en: 'Enter the plate number.' }
        // The year is free text. Digits are brought to Latin ones before the test, so ٢٠٢٠ passes
        // as 2020. Blank passes too, because the group is optional, while 20 or 20201 is refused.
        if (!/^(\d{4})?$/.test(toLatinDigits(year).trim()))
          return { ar: 'أدخل سنة الصنع بأربعة أرقام.', en: 'Enter the year with four digits.' }
        // Null means there is nothing to object to.
        return null
      }}
      rows={rows}
      columns={columns}
      searchKeys={['plate_no', 'make', 'model', 'driver_name']}
      statusKey="status"
      statusOptions={optionsOf(BRANCH_VOCAB.vstat)}
      exportName="vehicles"
      rowActions={editing}
      onSave={({ odometer, year, ...others }, row) => {
        // Turns the form's values into what the table stores. A missing odometer becomes 0. The
        // year becomes a number: "2020" gives 2020, and blank gives 0, which `|| null` turns into
        // null so that no vehicle is stored with the year 0. The digits are converted again
        // because the check above does not change the value.
        const vehicle = { ...others, odometer: odometer ?? 0, year: Number(toLatinDigits(year)) || null }
        return row ? source.updateRow(row.id, vehicle) : source.insertRow(vehicle)
      }}
    />
  )
}

const STATUS = { ar: 'الحالة', en: 'Status' }

/**
 * The form in the order of its fields. The branch field is put before them by the component. The
 * defaults fill the required choices of a new vehicle: type, fuel and status.
 */
const VEHICLE_FIELDS = [
  { key: 'plate_no', label: { ar: 'رقم اللوحة', en: 'Plate no.' }, required: true },
  {
    key: 'vehicle_type',
    label: { ar: 'النوع', en: 'Type' },
    type: 'select',
    required: true,
    options: optionsOf(BRANCH_VOCAB.vtype),
    default: 'pickup',
  },
  { key: 'make', label: { ar: 'الشركة المصنعة', en: 'Make' } },
  { key: 'model', label: { ar: 'الطراز', en: 'Model' } },
  { key: 'year', label: { ar: 'سنة الصنع', en: 'Year' } }, // which nobody writes with a comma
  { key: 'vin', label: { ar: 'رقم الهيكل', en: 'VIN' } },
  {
    key: 'fuel',
    label: { ar: 'الوقود', en: 'Fuel' },
    type: 'select',
    required: true,
    options: optionsOf(BRANCH_VOCAB.fuel),
    default: 'petrol',
  },
  {
    key: 'odometer',
    type: 'number',
    default: 0,
    // Compares the typed reading with the one stored on the row. A new vehicle has no row, so
    // undefined is passed as the earlier reading.
    asks: ({ odometer }, row) => odometerQuestion(odometer, row?.odometer),
    label: { ar: 'قراءة العداد الحالية (كم)', en: 'Current odometer (km)' },
  },
  {
    key: 'driver_employee_id',
    nameKey: 'driver_name',
    type: 'employee',
    label: { ar: 'السائق (موظف)', en: 'Driver (employee)' },
  },
  { key: 'registration_expiry', label: { ar: 'انتهاء الاستمارة', en: 'Registration expiry' }, type: 'date' },
  { key: 'insurance_expiry', label: { ar: 'انتهاء التأمين', en: 'Insurance expiry' }, type: 'date' },
  { key: 'inspection_expiry', label: { ar: 'انتهاء الفحص', en: 'Inspection expiry' }, type: 'date' },
  { key: 'operating_card_expiry', label: { ar: 'انتهاء بطاقة التشغيل', en: 'Operating card expiry' }, type: 'date' },
  {
    key: 'status',
    label: STATUS,
    type: 'select',
    required: true,
    options: optionsOf(BRANCH_VOCAB.vstat),
    default: 'active',
  },
  { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
] satisfies CrudField<Vehicle>[]

/**
 * The return type promises at least one column, which lets the caller take the first one without
 * testing for undefined.
 */
function vehicleColumns(
  lang: Lang,
  services: Map<string, VehicleMaintenance[]>,
  today: string,
): [ReportColumn<Vehicle>, ...ReportColumn<Vehicle>[]] {
  // Gives the chips of one vehicle, first its documents and then its maintenance. It runs for each
  // row, which is why the services come as a map by vehicle id and not as a list to search.
  const needs = (vehicle: Vehicle): Chip[] => {
    // Documents bring their level along, while maintenance brings a key that levelOf has to
    // translate first. Both then take their tone from the same table, so equal levels look alike.
    // A vehicle without any service gets an empty list.
    const chips = [
      ...expiringDocuments(vehicle, today).map(({ doc, level }) => ({
        tone: LEVEL_TONES[level],
        text: BRANCH_VOCAB.vdoc[doc][lang],
      })),
      ...maintenanceDue(vehicle, services.get(vehicle.id) ?? [], today).map(({ kind, key }) => ({
        tone: LEVEL_TONES[levelOf(key)],
        text: BRANCH_VOCAB.mkind[kind][lang],
      })),
    ]
    // The cell is never empty: a vehicle that needs nothing gets a single good chip.
    return chips.length > 0 ? chips : [{ tone: 'good', text: branchText(lang, 'ok') }]
  }
  return [
    { key: 'plate_no', label: { ar: 'اللوحة', en: 'Plate' }, strong: true, ltr: true, card: 'name' },
    {
      key: 'vehicle',
      label: { ar: 'المركبة', en: 'Vehicle' },
      // Missing parts are dropped together with their separator: without a make, the text is type,
      // model and year with two dots between them. Make and model are tested first, so that apart
      // is not called on an empty value.
      text: ({ vehicle_type, make, model, year }) =>
        [BRANCH_VOCAB.vtype[vehicle_type][lang], make && apart(make), model && apart(model), year]
          .filter(Boolean)
          .join(' · '),
    },
    { key: 'driver_name', label: { ar: 'السائق', en: 'Driver' }, text: ({ driver_name }) => driver_name || '—' },
    { key: 'odometer', label: { ar: 'العداد (كم)', en: 'Odometer (km)' }, type: 'num', card: 'figure' },
    chipColumn('alerts', { ar: 'التنبيهات', en: 'Alerts' }, needs),
  ]
}
