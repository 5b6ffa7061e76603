import type { Lease } from '../../foundation/backend/schema'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { statusColumn } from '../../foundation/records/statuses'
import type { Lang } from '../../foundation/text/language'
import { tick } from '../frame/registers'
import type { DueRent, ListedUnit } from './jsonColumns'
import { INSTALMENT_STATES, LEASE_STATUSES, realEstateText, UNIT_KINDS } from './texts'

// What lists tell of units, leases and rent: those of the tabs, and those behind the figures of the dashboard.

export const UNIT_LABELS = {
  unit_no: { ar: 'رقم الوحدة', en: 'Unit no.' },
  property: { ar: 'العقار', en: 'Property' },
  kind: { ar: 'النوع', en: 'Type' },
  area_m2: { ar: 'المساحة (م²)', en: 'Area (m²)' },
  list_rent: { ar: 'الإيجار الشهري المعلن', en: 'Listed monthly rent' },
}

export const unitColumns = (lang: Lang): ReportColumn<ListedUnit>[] => [
  { key: 'unit_no', label: UNIT_LABELS.unit_no, ltr: true, strong: true, card: 'name' },
  { key: 'property_name', label: UNIT_LABELS.property },
  { key: 'kind', label: UNIT_LABELS.kind, text: ({ kind }) => UNIT_KINDS[kind][lang] },
  { key: 'area_m2', label: UNIT_LABELS.area_m2, type: 'num' },
  { key: 'list_rent', label: UNIT_LABELS.list_rent, type: 'money', strong: true, card: 'figure' },
  { key: 'leased', label: { ar: 'مؤجرة', en: 'Leased' }, text: ({ leased }) => tick(leased) },
]

export const leaseColumns = (lang: Lang): ReportColumn<Lease>[] => [
  { key: 'unit_label', label: realEstateText(lang, 'unit'), strong: true, card: 'name' },
  { key: 'renter_name', label: realEstateText(lang, 'renter') },
  { key: 'start_date', label: realEstateText(lang, 'start'), type: 'date', ltr: true },
  { key: 'end_date', label: realEstateText(lang, 'end'), type: 'date', ltr: true },
  { key: 'monthly_rent', label: realEstateText(lang, 'monthly_rent'), type: 'money', card: 'figure' },
  { ...statusColumn(LEASE_STATUSES, lang), card: 'plain' },
]

export const rentColumns = (lang: Lang): ReportColumn<DueRent>[] => [
  { key: 'due_date', label: realEstateText(lang, 'due_date'), type: 'date', ltr: true },
  { key: 'renter_name', label: realEstateText(lang, 'renter'), strong: true, card: 'name' },
  { key: 'unit_label', label: realEstateText(lang, 'unit') },
  { key: 'total', label: realEstateText(lang, 'total'), type: 'money' },
  { key: 'paid_amount', label: realEstateText(lang, 'paid'), type: 'money' },
  { key: 'remaining', label: realEstateText(lang, 'left'), type: 'money', strong: true, card: 'figure' },
  { ...statusColumn(INSTALMENT_STATES, lang, ({ state }: DueRent) => state), key: 'state', card: 'plain' },
]
