import { useMemo } from 'react'
import type { StakeholderAsset } from '../../foundation/backend/schema'
import { listState } from '../../foundation/backend/useTenantTable'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import { statusColumn } from '../../foundation/records/statuses'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { assetColumns } from '../reports/statements'
import { useAssets, useCanEdit } from '../stakeholderTables'
import { ASSET_KINDS, ASSET_STATUSES } from '../vocabulary'
import { useAttachments } from './attachments'
import { choiceOf, FILE_ACTION, type PartyField, usePartyNames } from './recordParts'

/** What the company and its partners own. */
export function StakeholderAssetsPanel() {
  const { lang } = useLanguage()
  const canEdit = useCanEdit()
  const assets = useAssets()
  const { nameOf, field } = usePartyNames()
  const { formFoot, onSave, onDelete } = useAttachments<StakeholderAsset>(assets)
  const fields = useMemo(() => assetFields(field), [field])
  const columns = useMemo(() => [...assetColumns(nameOf, lang), statusColumn(ASSET_STATUSES, lang)], [nameOf, lang])
  return (
    <CrudListScreen<StakeholderAsset, (typeof fields)[number]>
      id="stk-assets"
      title={{ ar: 'الممتلكات والأصول', en: 'Properties and assets' }}
      newLabel={{ ar: 'أصل جديد', en: 'New asset' }}
      emptyText={{ ar: 'لا أصول مسجّلة', en: 'No assets recorded' }}
      {...listState(assets)}
      rows={assets.rows}
      columns={columns}
      fields={fields}
      searchKeys={['name', 'location']}
      exportName="assets"
      canCreate={canEdit}
      formFoot={formFoot}
      rowActions={[FILE_ACTION, { ...EDIT_ACTION, show: () => canEdit }]}
      onSave={({ value, share_pct, ...asset }, row) =>
        onSave({ ...asset, value: num(value), share_pct: num(share_pct) }, row)
      }
      onDelete={canEdit ? onDelete : undefined}
    />
  )
}

const assetFields = (party: PartyField) =>
  [
    { key: 'name', label: { ar: 'الأصل', en: 'Asset' }, required: true },
    { key: 'kind', label: { ar: 'النوع', en: 'Type' }, ...choiceOf(ASSET_KINDS, 'property') },
    { ...party, key: 'party_id', label: { ar: 'المالك (فارغ = الشركة)', en: 'Owner (empty = company)' } },
    { key: 'value', label: { ar: 'القيمة', en: 'Value' }, type: 'number' },
    { key: 'share_pct', label: { ar: 'النسبة %', en: 'Share %' }, type: 'number', default: 100 },
    { key: 'acquired_on', label: { ar: 'تاريخ الاقتناء', en: 'Acquired' }, type: 'date' },
    { key: 'location', label: { ar: 'الموقع', en: 'Location' } },
    { key: 'status', label: { ar: 'الحالة', en: 'Status' }, ...choiceOf(ASSET_STATUSES, 'active') },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<StakeholderAsset>[]
