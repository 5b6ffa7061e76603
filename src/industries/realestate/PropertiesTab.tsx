import { useMemo, useState } from 'react'
import type { RentalProperty } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { listState, type TableSource } from '../../foundation/backend/useTenantTable'
import { findAmong } from '../../foundation/forms/FindInput'
import { Segments } from '../../foundation/kit/Segments'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField, FormValues } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import { useRegisterPages } from '../../foundation/lists/pages/useRegisterPages'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { ACTIVE, dimmed, editing, isNamed, NAME, NO_DATA } from '../frame/registers'
import { useCanEdit } from '../frame/sectors'
import { UNIT_LABELS, unitColumns } from './columns'
import type { ListedUnit } from './jsonColumns'
import { propertyTable, unitActions, unitPages } from './realEstateSteps'
import { PROPERTY_KINDS, UNIT_KINDS } from './texts'

const PROPERTIES = { ar: 'العقارات', en: 'Properties' }
const UNITS = { ar: 'الوحدات', en: 'Units' }

interface RegisterProps {
  properties: TableSource<'re_properties'>
  /** The way to the other register. */
  switcher: React.ReactNode
}

/** What is let: buildings, and the units in them. */
export function PropertiesTab() {
  const { lang } = useLanguage()
  const properties = useKeptTable(propertyTable)
  const [chosen, choose] = useState<'properties' | 'units'>()
  // Units need a building.
  const shown = chosen ?? (properties.loading || properties.rows.length > 0 ? 'units' : 'properties')
  const switcher = (
    <Segments
      testId="re-mode"
      options={[
        { key: 'units', label: UNITS[lang] },
        { key: 'properties', label: PROPERTIES[lang] },
      ]}
      selected={shown}
      onSelect={choose}
    />
  )
  return shown === 'units' ? (
    <Units properties={properties} switcher={switcher} />
  ) : (
    <Properties properties={properties} switcher={switcher} />
  )
}

function Properties({ properties, switcher }: RegisterProps) {
  const { lang } = useLanguage()
  const canEdit = useCanEdit('realestate')
  const columns = useMemo(() => propertyColumns(lang), [lang])
  const { rows, ...source } = properties
  return (
    <CrudListScreen
      id="pr"
      title={PROPERTIES}
      newLabel={{ ar: 'عقار جديد', en: 'New property' }}
      {...listState(source)}
      canCreate={canEdit}
      extraToolbar={switcher}
      fields={PROPERTY_FIELDS}
      validate={({ name }, row) => (isNamed(name, rows, row?.id) ? DUPLICATE : null)}
      rows={rows}
      columns={columns}
      searchKeys={['name', 'city', 'address']}
      emptyText={NO_DATA}
      rowActions={editing(canEdit)}
      onSave={(property, row) => (row ? source.updateRow(row.id, property) : source.insertRow(property))}
      onDelete={canEdit ? ({ id }) => source.deleteRow(id) : undefined}
    />
  )
}

const DUPLICATE = { ar: 'الاسم أو رقم الوحدة مكرر', en: 'Duplicate name or unit number' }
const CITY = { ar: 'المدينة', en: 'City' }
const ADDRESS = { ar: 'العنوان', en: 'Address' }

const PROPERTY_FIELDS = [
  { key: 'name', label: NAME, required: true },
  { key: 'city', label: CITY },
  {
    key: 'kind',
    label: UNIT_LABELS.kind,
    type: 'select',
    required: true,
    options: optionsOf(PROPERTY_KINDS),
    default: 'residential',
  },
  { key: 'address', label: ADDRESS },
  { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
] satisfies CrudField<RentalProperty>[]

const propertyColumns = (lang: Lang): ReportColumn<RentalProperty>[] => [
  { key: 'name', label: NAME, strong: true },
  { key: 'city', label: CITY, text: ({ city }) => city || '—' },
  { key: 'kind', label: UNIT_LABELS.kind, text: ({ kind }) => PROPERTY_KINDS[kind][lang] },
  { key: 'address', label: ADDRESS, text: ({ address }) => address || '—' },
]

function Units({ properties, switcher }: RegisterProps) {
  const { lang } = useLanguage()
  const { rows: buildings } = properties
  const canEdit = useCanEdit('realestate') && buildings.length > 0
  const { register, take } = useRegisterPages(unitPages)
  const columns = useMemo(() => unitColumns(lang), [lang])
  const fields = useMemo(() => unitFields(buildings), [buildings])
  return (
    <CrudListScreen
      id="un"
      title={UNITS}
      newLabel={{ ar: 'وحدة جديدة', en: 'New unit' }}
      {...register}
      canCreate={canEdit}
      extraToolbar={switcher}
      fields={fields}
      prefill={() => ({ property_id: buildings.length === 1 ? buildings[0].id : '' })}
      validate={checkUnit}
      columns={columns}
      searchKeys={['unit_no', 'property_name']}
      rowClass={dimmed}
      emptyText={NO_DATA}
      rowActions={editing(canEdit)}
      onSave={(entered, row) => {
        const unit = { ...entered, list_rent: num(entered.list_rent) }
        return take<unknown>(row ? unitActions.updateRow(row.id, unit) : unitActions.insertRow(unit))
      }}
      onDelete={canEdit ? ({ id }) => take(unitActions.deleteRow(id)) : undefined}
    />
  )
}

const checkUnit = ({ list_rent, area_m2 }: FormValues) =>
  num(list_rent) < 0 || num(area_m2) < 0 ? { ar: 'رقم غير صالح', en: 'Invalid number' } : null

const unitFields = (buildings: readonly RentalProperty[]) =>
  [
    {
      key: 'property_id',
      label: UNIT_LABELS.property,
      required: true,
      find: findAmong(buildings.map(({ id, name }) => ({ value: id, label: name }))),
      nameOf: id => buildings.find(building => building.id === id)?.name,
    },
    { key: 'unit_no', label: UNIT_LABELS.unit_no, required: true },
    {
      key: 'kind',
      label: UNIT_LABELS.kind,
      type: 'select',
      required: true,
      options: optionsOf(UNIT_KINDS),
      default: 'apartment',
    },
    { key: 'area_m2', label: UNIT_LABELS.area_m2, type: 'number' },
    { key: 'list_rent', label: UNIT_LABELS.list_rent, type: 'number' },
    { key: 'active', label: ACTIVE, type: 'yes_no', default: true },
  ] satisfies CrudField<ListedUnit>[]
