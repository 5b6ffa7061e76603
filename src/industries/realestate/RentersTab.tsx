import type { Renter } from '../../foundation/backend/schema'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { useRegisterPages } from '../../foundation/lists/pages/useRegisterPages'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { editing, NAME, NO_DATA, PHONE } from '../frame/registers'
import { useCanEdit } from '../frame/sectors'
import { renterActions, renterPages } from './realEstateSteps'

export function RentersTab() {
  const canEdit = useCanEdit('realestate')
  const { register, take } = useRegisterPages(renterPages)
  return (
    <CrudListScreen
      id="rn"
      title={{ ar: 'المستأجرون', en: 'Renters' }}
      newLabel={{ ar: 'مستأجر جديد', en: 'New renter' }}
      {...register}
      canCreate={canEdit}
      fields={FIELDS}
      columns={COLUMNS}
      searchKeys={['name', 'phone', 'id_no']}
      emptyText={NO_DATA}
      rowActions={editing(canEdit)}
      onSave={(renter, row) =>
        take<unknown>(row ? renterActions.updateRow(row.id, renter) : renterActions.insertRow(renter))
      }
      onDelete={canEdit ? ({ id }) => take(renterActions.deleteRow(id)) : undefined}
    />
  )
}

const ID_NO = { ar: 'الهوية / السجل التجاري', en: 'National ID / CR no.' }

const FIELDS = [
  { key: 'name', label: NAME, required: true },
  { key: 'phone', label: PHONE, type: 'tel' },
  { key: 'id_no', label: ID_NO },
  { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
] satisfies CrudField<Renter>[]

const COLUMNS: ReportColumn<Renter>[] = [
  { key: 'name', label: NAME, strong: true },
  { key: 'phone', label: PHONE, ltr: true, text: ({ phone }) => phone || '—' },
  { key: 'id_no', label: ID_NO, ltr: true, text: ({ id_no }) => id_no || '—' },
]
