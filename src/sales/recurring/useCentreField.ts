import { useMemo } from 'react'
import { costCentreLabel, costCentreName } from '../../accounting/costCentreLabel'
import { costCentreCache, tenantContext } from '../../foundation/backend/tenantContext'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { useStore } from '../../foundation/store'
import type { ListedTemplate } from './templateColumns'

/** The field for the cost centre of a template's invoices, where the company has any. */
export function useCentreField() {
  const { rows, own } = useStore(costCentreCache, cache => cache)
  const kept = useStore(tenantContext, ({ templateCentres }) => templateCentres === true)
  return useMemo(() => {
    const field = {
      key: 'cost_center_id',
      type: 'select',
      label: { ar: 'مركز التكلفة', en: 'Cost centre' },
      options: rows
        .filter(({ status }) => status !== 'closed')
        .map(centre => ({ v: centre.id, l: costCentreName(centre) })),
      nameOf: (id: string) => costCentreLabel(id, rows),
      default: own,
    } satisfies CrudField<ListedTemplate>
    return kept && rows.length > 0 ? [field] : []
  }, [rows, own, kept])
}
