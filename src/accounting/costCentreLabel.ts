import type { CostCentre } from '../foundation/backend/schema'
import { costCentreCache } from '../foundation/backend/tenantContext'

export const costCentreName = ({ code, name }: Pick<CostCentre, 'code' | 'name'>): string =>
  code ? `${code} — ${name}` : name

/** The name of a record's cost centre. */
export function costCentreLabel(id: string | null | undefined, centres = costCentreCache.get().rows): string {
  const centre = centres.find(one => one.id === id)
  return centre ? costCentreName(centre) : '—'
}
