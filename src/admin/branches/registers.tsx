import { CalendarClock, CalendarX } from 'lucide-react'
import { useMemo } from 'react'
import { filterBranchScope } from '../../foundation/access/scopes'
import type { Branch, Vehicle } from '../../foundation/backend/schema'
import { useKeptTable, useSharedTable } from '../../foundation/backend/sharedTables'
import { createTableSource, type TableSourceHandle } from '../../foundation/backend/tableSource'
import { useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import type { KpiItem } from '../../foundation/dashboard/KpiGrid'
import { findAmong } from '../../foundation/forms/FindInput'
import { Badge, type BadgeTone } from '../../foundation/kit/Badge'
import { type CrudRowAction, EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudOption } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import type { Bilingual, Lang } from '../../foundation/text/language'
import { apart, coded, ltr } from '../../foundation/text/ltr'
import { formatInt, textOf } from '../../foundation/text/numbers'
import { useWorkspace } from '../../foundation/workspace'
import type { ExpiryState } from './dueDates'
import { branchText } from './texts'

// What the registers of branches and vehicles have in common.

const tables = {
  branch_documents: createTableSource('branch_documents', { requirePhase: 't:branch_documents' }),
  branch_obligations: createTableSource('branch_obligations', { requirePhase: 't:branch_obligations' }),
  branch_obligation_payments: createTableSource('branch_obligation_payments', {
    requirePhase: 't:branch_obligation_payments',
  }),
  vehicles: createTableSource('vehicles', { requirePhase: 't:vehicles' }),
  vehicle_permits: createTableSource('vehicle_permits', { requirePhase: 't:vehicle_permits' }),
}

type BranchTable = keyof typeof tables
const handles: { [Name in BranchTable]: TableSourceHandle<Name> } = tables

/** One of these tables, kept from one tab to the next; `exists` is false where the database lacks it. */
export function useBranchTable<Name extends BranchTable>(name: Name) {
  const exists = useTableExists(name)
  const source = useKeptTable<Name>(handles[name])
  return useMemo(() => ({ ...source, exists }), [source, exists])
}

/** Whether the user changes anything here, and the button that opens a record for it. */
export function useManaging<Row>(): { canManage: boolean; editing: CrudRowAction<Row>[] } {
  const { isAdmin: canManage } = useWorkspace()
  return {
    canManage,
    editing: canManage ? [EDIT_ACTION] : [],
  }
}

// Branches ------------------------------------------------------------------------------------------------------------

export const scopedBranches = (rows: Branch[]): Branch[] => filterBranchScope(rows)

/** The branches that a form offers: those in use that the user works for. */
export const branchOptions = (rows: Branch[]): CrudOption[] =>
  scopedBranches(rows)
    .filter(({ active }) => active)
    .map(({ id, code, name }) => ({ v: id, l: coded(code, name) }))

export function branchLabel(rows: readonly Branch[], id: string | null): string {
  const branch = rows.find(row => row.id === id)
  return branch ? `${ltr(branch.code)} ${apart(branch.name)}` : '—'
}

const BRANCH: Bilingual = { ar: 'الفرع', en: 'Branch' }
const FIRST_BRANCH: Bilingual = {
  ar: 'الفرع (أضفه أولًا من «دليل الفروع»)',
  en: 'Branch (first add one under “Directory”)',
}

/** The field and the column that name the branch of a record. */
export function useBranchField() {
  const { rows } = useSharedTable('branches')
  return useMemo(
    () => ({
      branches: rows,
      field: {
        key: 'branch_id',
        label: rows.length > 0 ? BRANCH : FIRST_BRANCH,
        type: 'select',
        required: true,
        options: branchOptions(rows),
        nameOf: (id: string) => branchLabel(rows, id),
      } as const,
      column: {
        key: 'branch_id',
        label: BRANCH,
        text: ({ branch_id }: { branch_id: string }) => branchLabel(rows, branch_id),
      } as const,
    }),
    [rows],
  )
}

// Vehicles ------------------------------------------------------------------------------------------------------------

/** A record with the plate number of its vehicle, by which people know it. */
export type WithPlate<Row> = Row & { plate: string }

/** The field that chooses the vehicle of a record, and its plate number. Vehicles that were sold are no longer offered. */
export function vehicleField(vehicles: readonly Vehicle[]) {
  const plates = new Map(vehicles.map(({ id, plate_no }) => [id, plate_no]))
  const plateOf = (id: string | null) => plates.get(id ?? '') ?? '—'
  return {
    field: {
      key: 'vehicle_id',
      label: VEHICLE,
      find: findAmong(
        vehicles
          .filter(({ status }) => status !== 'sold')
          .map(({ id, plate_no, make }) => ({ value: id, label: [plate_no, make].filter(Boolean).join(' · ') })),
      ),
      nameOf: plateOf,
    } as const,
    odometerOf: (id: unknown) => vehicles.find(vehicle => vehicle.id === id)?.odometer,
    withPlate: <Row extends { vehicle_id: string | null }>(row: Row): WithPlate<Row> => ({
      ...row,
      plate: plateOf(row.vehicle_id),
    }),
  }
}

const VEHICLE: Bilingual = { ar: 'المركبة', en: 'Vehicle' }
export const PLATE_COLUMN = { key: 'plate', label: VEHICLE } as const

export const kilometres = (km: number, lang: Lang): string => fillTemplate(branchText(lang, 'km'), { k: formatInt(km) })

// States --------------------------------------------------------------------------------------------------------------

/** A state in a few words; without a tone it is plain text. */
export interface Chip {
  tone?: BadgeTone
  text: string
}

export const LEVEL_TONES = { red: 'risk', amber: 'warn' } as const

/** How many papers end soon, and how many have ended. */
export const expiryFigures = (soon: number, expired: number, lang: Lang): KpiItem[] => [
  { id: 'soon', icon: CalendarClock, label: branchText(lang, 'expiring_soon'), value: formatInt(soon) },
  {
    id: 'expired',
    icon: CalendarX,
    label: branchText(lang, 'expired_ones'),
    value: formatInt(expired),
    warn: expired > 0,
  },
]

export function expiryChip({ key, days }: ExpiryState, lang: Lang): Chip {
  const text = (of: 'expired' | 'expires') => fillCounts(branchText(lang, of), { n: formatInt(Math.abs(days ?? 0)) })
  switch (key) {
    case 'none':
      return { text: '—' }
    case 'expired':
      return { tone: 'risk', text: text('expired') }
    case 'soon':
      return { tone: 'warn', text: days === 0 ? branchText(lang, 'expires_today') : text('expires') }
    case 'ok':
      return { tone: 'good', text: branchText(lang, 'valid') }
  }
}

/** A column of such states. Paper and files say the same words. */
export const chipColumn = <Row extends object>(
  key: string,
  label: Bilingual,
  chipsOf: (row: Row) => Chip[],
): ReportColumn<Row> => ({
  key,
  label,
  text: row =>
    chipsOf(row)
      .map(({ text }) => text)
      .join('، '),
  render: row => (
    <span className="inline-flex flex-wrap gap-1">
      {chipsOf(row).map(({ tone, text }) => (tone ? <Badge key={text} tone={tone} text={text} /> : text))}
    </span>
  ),
})

/** A text of nothing but blanks says nothing. */
export const isBlank = (value: unknown): boolean => textOf(value).trim() === ''
