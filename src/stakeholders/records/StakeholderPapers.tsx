import { useMemo } from 'react'
import type { StakeholderContract, StakeholderDocument } from '../../foundation/backend/schema'
import { listState } from '../../foundation/backend/useTenantTable'
import { Badge } from '../../foundation/kit/Badge'
import { Notice } from '../../foundation/kit/notices/Notice'
import { PageBody } from '../../foundation/kit/screens/PageHeading'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../foundation/lists/crud/CrudRowActions'
import type { CrudField } from '../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { statusColumn } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { num } from '../../foundation/text/numbers'
import { contractColumns } from '../reports/statements'
import { expiringRecords } from '../settings'
import { useCanEdit, useContracts, useDocuments, useRules } from '../stakeholderTables'
import { CONTRACT_KINDS, CONTRACT_STATUSES, DOCUMENT_KINDS } from '../vocabulary'
import { useAttachments } from './attachments'
import { choiceOf, FILE_ACTION, type PartyField, usePartyNames } from './recordParts'
import { recordText } from './texts'

/** Contracts with stakeholders, and the documents that belong to them or to the company. */
export const StakeholderPapers = () => (
  <div className="grid grid-cols-1 gap-6">
    <StakeholderContractsPanel />
    <PageBody>
      <StakeholderDocumentsPanel />
    </PageBody>
  </div>
)

interface EndDateProps {
  id: string
  date: string | null
  /** The records that ended or soon end. */
  flagged: readonly { id: string; overdue: boolean }[]
}

/** A last day, and whether it is near or over. */
function EndDate({ id, date, flagged }: EndDateProps) {
  const { lang } = useLanguage()
  const found = flagged.find(row => row.id === id)
  const mark = found && (found.overdue ? 'expired' : 'soon')
  return (
    <>
      {date && ltr(date.slice(0, 10))}{' '}
      {mark && <Badge tone={mark === 'expired' ? 'risk' : 'warn'} text={recordText(lang, mark)} />}
    </>
  )
}

function StakeholderContractsPanel() {
  const { lang } = useLanguage()
  const canEdit = useCanEdit()
  const contracts = useContracts()
  const { contract_alert_days: days } = useRules()
  const { nameOf, field } = usePartyNames()
  const { formFoot, onSave, onDelete } = useAttachments<StakeholderContract>(contracts)
  const fields = useMemo(() => contractFields(field), [field])
  const flagged = useMemo(
    () => expiringRecords(contracts.rows, row => row.end_date, days, todayISO()),
    [contracts.rows, days],
  )
  const columns = useMemo(
    () =>
      contractColumns(nameOf, lang).map((column): ReportColumn<StakeholderContract> => {
        if (column.key === 'status') {
          return statusColumn(CONTRACT_STATUSES, lang)
        }
        if (column.key !== 'end_date') return column
        return {
          ...column,
          value: ({ end_date }) => end_date,
          render: ({ id, end_date }) => <EndDate id={id} date={end_date} flagged={flagged} />,
        }
      }),
    [nameOf, lang, flagged],
  )
  return (
    <CrudListScreen<StakeholderContract, (typeof fields)[number]>
      id="stk-contracts"
      title={{ ar: 'العقود والاتفاقيات', en: 'Contracts and agreements' }}
      newLabel={{ ar: 'عقد جديد', en: 'New contract' }}
      emptyText={{ ar: 'لا عقود', en: 'No contracts' }}
      banner={
        flagged.length > 0 && (
          <Notice tone="warn" testId="stk-contracts-expiring">
            {fillCounts(recordText(lang, 'contracts_expiring'), { n: flagged.length, days })}
          </Notice>
        )
      }
      {...listState(contracts)}
      rows={contracts.rows}
      columns={columns}
      fields={fields}
      searchKeys={['title']}
      exportName="contracts"
      canCreate={canEdit}
      formFoot={formFoot}
      rowActions={[FILE_ACTION, { ...EDIT_ACTION, show: () => canEdit }]}
      onSave={({ value, ...contract }, row) => onSave({ ...contract, value: num(value) }, row)}
      onDelete={canEdit ? onDelete : undefined}
    />
  )
}

const contractFields = (party: PartyField) =>
  [
    { ...party, key: 'party_id', label: { ar: 'الطرف', en: 'Party' }, required: true },
    { key: 'title', label: { ar: 'العنوان', en: 'Title' }, required: true },
    { key: 'kind', label: { ar: 'النوع', en: 'Type' }, ...choiceOf(CONTRACT_KINDS, 'partnership') },
    { key: 'value', label: { ar: 'القيمة', en: 'Value' }, type: 'number' },
    { key: 'start_date', label: { ar: 'البداية', en: 'Start' }, type: 'date' },
    { key: 'end_date', label: { ar: 'النهاية', en: 'End' }, type: 'date' },
    { key: 'status', label: { ar: 'الحالة', en: 'Status' }, ...choiceOf(CONTRACT_STATUSES, 'active') },
    { key: 'terms', label: { ar: 'أهم الشروط', en: 'Key terms' }, type: 'textarea' },
  ] satisfies CrudField<StakeholderContract>[]

function StakeholderDocumentsPanel() {
  const { lang } = useLanguage()
  const canEdit = useCanEdit()
  const documents = useDocuments()
  const { contract_alert_days: days } = useRules()
  const { nameOf, field } = usePartyNames()
  const { formFoot, onSave, onDelete } = useAttachments<StakeholderDocument>(documents)
  const fields = useMemo(() => documentFields(field), [field])
  const columns = useMemo(() => {
    const flagged = expiringRecords(documents.rows, row => row.expires_on, days, todayISO())
    return documentColumns(nameOf, flagged, lang)
  }, [documents.rows, days, nameOf, lang])
  return (
    <CrudListScreen<StakeholderDocument, (typeof fields)[number]>
      isSecond
      id="stk-documents"
      title={{ ar: 'المستندات', en: 'Documents' }}
      newLabel={{ ar: 'مستند جديد', en: 'New document' }}
      emptyText={{ ar: 'لا مستندات', en: 'No documents' }}
      {...listState(documents)}
      rows={documents.rows}
      columns={columns}
      fields={fields}
      searchKeys={['title']}
      canCreate={canEdit}
      formFoot={formFoot}
      rowActions={[FILE_ACTION, { ...EDIT_ACTION, show: () => canEdit }]}
      onSave={onSave}
      onDelete={canEdit ? onDelete : undefined}
    />
  )
}

const documentFields = (party: PartyField) =>
  [
    { key: 'title', label: { ar: 'العنوان', en: 'Title' }, required: true },
    { key: 'kind', label: { ar: 'النوع', en: 'Type' }, ...choiceOf(DOCUMENT_KINDS, 'other') },
    { ...party, key: 'party_id', label: { ar: 'يخص (فارغ = الشركة)', en: 'Belongs to (empty = company)' } },
    { key: 'doc_date', label: { ar: 'تاريخ المستند', en: 'Document date' }, type: 'date' },
    { key: 'expires_on', label: { ar: 'تاريخ الانتهاء', en: 'Expires' }, type: 'date' },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<StakeholderDocument>[]

const documentColumns = (
  nameOf: (id: string | null) => string,
  flagged: EndDateProps['flagged'],
  lang: Lang,
): ReportColumn<StakeholderDocument>[] => [
  { key: 'title', label: { ar: 'المستند', en: 'Document' }, strong: true },
  { key: 'kind', label: { ar: 'النوع', en: 'Type' }, text: ({ kind }) => DOCUMENT_KINDS[kind][lang] },
  {
    key: 'party_id',
    label: { ar: 'يخص', en: 'For' },
    text: ({ party_id }) => (party_id ? nameOf(party_id) : lang === 'en' ? 'Company' : 'الشركة'),
  },
  {
    key: 'expires_on',
    label: { ar: 'ينتهي', en: 'Expires' },
    value: ({ expires_on }) => expires_on,
    render: ({ id, expires_on }) => <EndDate id={id} date={expires_on} flagged={flagged} />,
  },
  { key: 'file_name', label: { ar: 'الملف', en: 'File' } },
]
