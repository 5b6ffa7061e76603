import { textOf } from '../text/numbers'

/** What these rules read of a branch or a warehouse. */
export interface OrgRecord {
  id: string
  code?: string | null
  name?: string | null
  active?: boolean | null
  is_default?: boolean | null
  /** Of a warehouse; one without serves the whole company. */
  branch_id?: string | null
}

const ORG_CODE_PATTERN = /^[A-Z0-9][A-Z0-9_-]{0,19}$/

type OrgCodeError = 'code_invalid' | 'name_required' | 'code_duplicate'

/** Checks a new or edited unit; the code and name that come back are the ones to store. */
export function validateOrgCode(
  record: Partial<Pick<OrgRecord, 'code' | 'name'>>,
  others: readonly OrgRecord[] = [],
  ownId?: string | null,
): { ok: boolean; errors: OrgCodeError[]; code: string; name: string } {
  const code = textOf(record.code).trim().toUpperCase()
  const name = textOf(record.name).trim()
  const errors: OrgCodeError[] = []
  if (!ORG_CODE_PATTERN.test(code)) errors.push('code_invalid')
  if (!name) errors.push('name_required')
  if (others.some(other => other.id !== ownId && textOf(other.code).toUpperCase() === code))
    errors.push('code_duplicate')
  return { ok: errors.length === 0, errors, code, name }
}

const isActive = (record: OrgRecord) => record.active !== false

/** The unit that a new document starts with: the marked one, or the only one. */
export function defaultOrgRecord<Row extends OrgRecord>(rows: readonly Row[]): Row | null {
  const active = rows.filter(isActive)
  return active.find(row => row.is_default) ?? (active.length === 1 ? active[0] : null)
}

/** The active units of a branch, with those that serve every branch. */
export const activeOrgRecords = <Row extends OrgRecord>(rows: readonly Row[], branchId?: string | null): Row[] =>
  rows.filter(row => isActive(row) && (!branchId || !row.branch_id || row.branch_id === branchId))
