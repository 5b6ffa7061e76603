import { filterBranchScope } from '../access/scopes'
import type { Branch, Warehouse } from '../backend/schema'
import { useSharedTable } from '../backend/sharedTables'
import { tenantContext } from '../backend/tenantContext'
import { unreadOf } from '../backend/useTenantTable'
import { FieldLabel } from '../forms/FieldLabel'
import { formText } from '../forms/formTexts'
import { inputCls } from '../kit/theme'
import { activeOrgRecords, defaultOrgRecord } from '../reference/orgEngine'
import { useStore } from '../store'
import { useLanguage } from '../text/language'

/** Branches and warehouses, where the company keeps them apart. */
export interface OrgUnits {
  branches: Branch[]
  warehouses: Warehouse[]
  /** As long as they aren't all there: a document would begin without its default ones. */
  unread?: ReturnType<typeof unreadOf>
}

/** Null where it doesn't. As long as nobody knows, they are unread: a form that began without them would begin anew. */
export function useOrgUnits(): OrgUnits | null {
  const withOrg = useStore(tenantContext, ({ org }) => org !== false)
  const [branches, warehouses] = [useSharedTable('branches'), useSharedTable('warehouses')]
  if (!withOrg) return null
  return { branches: branches.rows, warehouses: warehouses.rows, unread: unreadOf(branches, warehouses) }
}

/** The ids of a branch and a warehouse; empty where none is chosen. */
export interface ChosenUnits {
  branch_id: string
  warehouse_id: string
}

/** What a new document starts with: a branch of the user, and a warehouse that it offers. */
export function defaultUnits(org: OrgUnits | null): ChosenUnits {
  const branch_id = defaultOrgRecord(filterBranchScope(org?.branches))?.id ?? ''
  return { branch_id, warehouse_id: defaultOrgRecord(activeOrgRecords(org?.warehouses ?? [], branch_id))?.id ?? '' }
}

interface OrgUnitFieldsProps {
  /** Begins the test ids. */
  id: string
  org: OrgUnits
  chosen: ChosenUnits
  onChange: (changes: Partial<ChosenUnits>) => void
}

/** Chooses a branch among those of the user, and one of its warehouses. */
export function OrgUnitFields({ id, org, chosen, onChange }: OrgUnitFieldsProps) {
  const { lang } = useLanguage()
  const field = (key: keyof ChosenUnits, units: (Branch | Warehouse)[], change: (unit: string) => void) => (
    <FieldLabel label={formText(lang, key)}>
      <select
        data-testid={`${id}-${key}`}
        value={chosen[key]}
        onChange={({ target }) => change(target.value)}
        className={inputCls}
      >
        <option value="">—</option>
        {units.map(({ id: unit, name }) => (
          <option key={unit} value={unit}>
            {name}
          </option>
        ))}
      </select>
    </FieldLabel>
  )
  return (
    <div data-testid={`${id}-org`} className="grid gap-x-4 sm:grid-cols-2">
      {field('branch_id', activeOrgRecords(filterBranchScope(org.branches)), branch_id =>
        // The warehouses are those of the branch.
        onChange({ branch_id, warehouse_id: '' }),
      )}
      {field('warehouse_id', activeOrgRecords(org.warehouses, chosen.branch_id), warehouse_id =>
        onChange({ warehouse_id }),
      )}
    </div>
  )
}
