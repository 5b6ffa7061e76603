/*
 * Shows the trip log one page at a time from the server and records new trips. The vehicles are
 * loaded apart from it: they give each trip its plate, and their odometers are what a typed
 * reading is held against. Saving a trip therefore touches both sides, as the vehicles are read
 * again and the saved trip is handed to the paged register. The totals on top come from the
 * server's summary, because the browser does not hold all the trips they cover.
 */
import { Route, Truck } from 'lucide-react'
import { useMemo } from 'react'
import type { VehicleTrip } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { createTableSource } from '../../foundation/backend/tableSource'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField, FormValues } from '../../foundation/lists/crud/crudSpec'
import { type ListQuestion, useRegisterPages } from '../../foundation/lists/pages/useRegisterPages'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { route } from '../../foundation/text/ltr'
import { formatInt, num } from '../../foundation/text/numbers'
import { odometerQuestion } from './fleet'
import { kilometres, PLATE_COLUMN, useBranchTable, useManaging, vehicleField, type WithPlate } from './registers'
import { branchText } from './texts'
import { SQL_BRANCH_FLEET } from './vocabulary'

/**
 * Made once outside the component, so that useRegisterPages gets the same object at each render.
 */
const tripPages = pagesOf('vehicle_trips_page', (question: ListQuestion) => question)
/**
 * Only the write actions are taken from the table source; reading goes through the pages above.
 */
const tripActions = createTableSource('vehicle_trips').actions

/** Where the vehicles went. Trips pile up, so that the server keeps the list. */
export function FleetTrips() {
  const today = todayISO()
  const { lang } = useLanguage()
  const { canManage, editing } = useManaging<Trip>()
  // Here the vehicles are a side table, yet `exists` comes from them and decides whether the
  // screen shows as not enabled.
  const { exists, rows: vehicles, refresh } = useBranchTable('vehicles')
  const { register, summary, take } = useRegisterPages(tripPages)

  const vehicle = useMemo(() => vehicleField(vehicles), [vehicles])
  const fields = useMemo(
    () =>
      [
        {
          ...vehicle.field,
          required: true,
          // The higher of the two readings is compared with the vehicle's odometer. A trip from
          // 1200 to 1350 puts 1350 to odometerQuestion. The check needs the chosen vehicle, which
          // is why it is attached to the vehicle field and why the fields are rebuilt when the
          // vehicles change.
          asks: ({ vehicle_id, km_start, km_end }) =>
            odometerQuestion(Math.max(num(km_start), num(km_end)), vehicle.odometerOf(vehicle_id)),
        },
        ...TRIP_FIELDS,
      ] satisfies CrudField<Trip>[],
    [vehicle],
  )
  const columns = useMemo(() => tripColumns(lang), [lang])
  const rows = useMemo(() => register.rows.map(vehicle.withPlate), [register.rows, vehicle])
  const { server } = register

  // Updates when a row is given and inserts otherwise. The result is passed on because the caller
  // reads success or failure from it.
  async function save(trip: Parameters<typeof tripActions.insertRow>[0], row?: VehicleTrip) {
    const saved = await (row ? tripActions.updateRow(row.id, trip) : tripActions.insertRow(trip))
    // Without this, the next trip would be compared with the odometer from before this one. A
    // failed save changes nothing and skips it.
    if (saved) refresh() // it can have moved an odometer
    // Only a returned row can take a plate; any other result goes back as it is. The plate is
    // needed since the listed rows carry one too.
    return saved instanceof Object ? vehicle.withPlate(saved) : saved
  }

  return (
    <CrudListScreen
      id="fl-trip"
      title={{ ar: 'حركة المركبات', en: 'Vehicle movement' }}
      subtitle={{
        ar: 'سجل الرحلات: السائق والمسار وقراءات العداد. عداد المركبة يتبع آخر رحلة.',
        en: 'Trip log: driver, route and odometer readings. The vehicle odometer follows the latest trip.',
      }}
      belongs={{
        ar: 'سجّل كل رحلة لتعرف من قاد المركبة وكم قطعت.',
        en: 'Record each trip to know who drove a vehicle, and how far.',
      }}
      newLabel={{ ar: 'تسجيل رحلة', en: 'Log trip' }}
      notEnabled={exists === false}
      sqlFile={SQL_BRANCH_FLEET}
      {...register}
      rows={rows}
      server={{ ...server, readAll: async () => (await server.readAll()).map(vehicle.withPlate) }}
      kpis={[
        {
          id: 'trips',
          icon: Truck,
          label: branchText(lang, 'trips'),
          value: summary ? formatInt(summary.trips) : '—',
        },
        {
          id: 'km',
          icon: Route,
          label: branchText(lang, 'total_km'),
          value: summary ? formatInt(summary.km) : '—',
        },
      ]}
      canCreate={canManage}
      fields={fields}
      prefill={() => ({ trip_date: today })}
      validate={checkTrip}
      columns={columns}
      searchKeys={['driver_name', 'from_place', 'to_place', 'purpose']}
      exportName="vehicle-trips"
      rowActions={editing}
      onSave={(trip, row) => take<unknown>(save(trip, row))}
    />
  )
}

/**
 * Compares only when both readings are filled in, so a trip can be logged at departure and its end
 * added later. From 1200 to 1150 is refused, while 1200 to 1200 passes.
 */
const checkTrip = ({ km_start, km_end }: FormValues) =>
  km_start !== '' && km_end !== '' && km_start !== null && km_end !== null && num(km_end) < num(km_start)
    ? { ar: 'قراءة النهاية أقل من قراءة البداية.', en: 'End km is below start km.' }
    : null

const DATE = { ar: 'التاريخ', en: 'Date' }
const PURPOSE = { ar: 'الغرض', en: 'Purpose' }

const TRIP_FIELDS = [
  { key: 'trip_date', label: DATE, type: 'date', required: true },
  { key: 'driver_name', label: { ar: 'السائق / المندوب', en: 'Driver / rep' } },
  { key: 'from_place', label: { ar: 'من', en: 'From' } },
  { key: 'to_place', label: { ar: 'إلى', en: 'To' } },
  { key: 'km_start', label: { ar: 'عداد البداية', en: 'Start km' }, type: 'number' },
  { key: 'km_end', label: { ar: 'عداد النهاية', en: 'End km' }, type: 'number' },
  { key: 'purpose', label: PURPOSE },
] satisfies CrudField<VehicleTrip>[]

/**
 * A trip as the list shows it, with the plate that the stored row lacks.
 */
type Trip = WithPlate<VehicleTrip>

/**
 * Plate, route and distance are marked noSort: their text is put together here from other data,
 * not read from a trip column of that key.
 */
const tripColumns = (lang: Lang): ReportColumn<Trip>[] => [
  { ...PLATE_COLUMN, strong: true, noSort: true },
  { key: 'trip_date', label: DATE, type: 'date' },
  { key: 'driver_name', label: { ar: 'السائق', en: 'Driver' } },
  {
    key: 'route',
    label: { ar: 'المسار', en: 'Route' },
    noSort: true,
    // With neither place known the route is empty, and a dash stands in.
    text: ({ from_place, to_place }) => route([from_place, to_place], lang) || '—',
  },
  {
    key: 'distance',
    label: { ar: 'المسافة', en: 'Distance' },
    noSort: true,
    // Tested against null and not for truth, because 0 is a valid reading. From 0 to 150 gives 150
    // km, and two equal readings give 0 km, not a dash.
    text: ({ km_start, km_end }) => (km_start === null || km_end === null ? '—' : kilometres(km_end - km_start, lang)),
  },
  { key: 'purpose', label: PURPOSE },
]
