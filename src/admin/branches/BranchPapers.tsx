import { FileCheck } from 'lucide-react'
import { useMemo } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { BranchDocument } from '../../foundation/backend/schema'
import { listState } from '../../foundation/backend/useTenantTable'
import { showToast } from '../../foundation/kit/notices/toasts'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField, FormValues } from '../../foundation/lists/crud/crudSpec'
import { optionsOf } from '../../foundation/lists/filters/optionsOf'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, textOf } from '../../foundation/text/numbers'
import { expiryState } from './dueDates'
import {
  chipColumn,
  expiryChip,
  expiryFigures,
  isBlank,
  useBranchField,
  useBranchTable,
  useManaging,
} from './registers'
import { branchText } from './texts'
import { BRANCH_VOCAB, SQL_BRANCH_OPERATIONS } from './vocabulary'

const PAPER_STATUSES = {
  active: { ar: 'سارية', en: 'Active' },
  renewed: { ar: 'مجدّدة', en: 'Renewed' },
  cancelled: { ar: 'ملغاة', en: 'Cancelled' },
}

/** The official papers of the branches, and when they run out. */
export function BranchPapers() {
  const today = todayISO()
  const { lang } = useLanguage()
  const { canManage, editing } = useManaging<BranchDocument>()
  const { exists, rows, ...source } = useBranchTable('branch_documents')
  const branch = useBranchField()
  const fields = useMemo(() => [branch.field, ...PAPER_FIELDS] satisfies CrudField<BranchDocument>[], [branch.field])
  const columns = useMemo(() => [branch.column, ...paperColumns(lang, today)], [branch.column, lang, today])

  const active = useMemo(() => rows.filter(({ status }) => status === 'active'), [rows])
  const count = (key: 'soon' | 'expired') =>
    active.filter(({ expiry_date }) => expiryState(expiry_date, today).key === key).length

  async function renew(paper: BranchDocument) {
    const renewed = await source.changeRow(async () => {
      const { data, error } = await supabase.rpc('renew_branch_document', { p_id: paper.id })
      if (error) throw error
      source.takeRows([data])
      return { ...paper, status: 'renewed' }
    })
    if (renewed) showToast(branchText(lang, 'renewed'), 'success')
  }

  async function remove({ id, renewed_from }: BranchDocument) {
    const removed = await source.deleteRow(id)
    // The paper that it took the place of counts again.
    if (removed && renewed_from) await source.refresh()
    return removed
  }

  return (
    <CrudListScreen
      id="br-doc"
      title={{ ar: 'أوراق الفروع الرسمية', en: 'Branch official papers' }}
      subtitle={{
        ar: 'السجل التجاري والرخص وعقود الإيجار والتأمين لكل فرع، مع تنبيه قبل انتهائها. سجّل الرقم وتاريخ الانتهاء والجهة المصدرة، ولا يُرفع أي ملف.',
        en: 'CR, licences, leases and insurance per branch, with alerts before they expire. Record the number, expiry date and issuing authority.',
      }}
      belongs={{
        ar: 'أضف السجل التجاري والرخص ليتنبّه النظام قبل انتهائها.',
        en: 'Add the commercial registration and licences, and you are warned before they expire.',
      }}
      newLabel={{ ar: 'وثيقة جديدة', en: 'New paper' }}
      notEnabled={exists === false}
      sqlFile={SQL_BRANCH_OPERATIONS}
      {...listState(source)}
      kpis={[
        { id: 'active', icon: FileCheck, label: branchText(lang, 'active_papers'), value: formatInt(active.length) },
        ...expiryFigures(count('soon'), count('expired'), lang),
      ]}
      canCreate={canManage}
      fields={fields}
      validate={checkPaper}
      rows={rows}
      columns={columns}
      searchKeys={['title', 'doc_number', 'authority']}
      statusKey="status"
      statusOptions={optionsOf(PAPER_STATUSES)}
      exportName="branch-documents"
      rowActions={
        canManage
          ? [
              {
                key: 'renew',
                label: { ar: 'تجديد', en: 'Renew' },
                show: ({ status }) => status === 'active',
                onClick: renew,
              },
              ...editing,
            ]
          : []
      }
      onSave={(paper, row) => (row ? source.updateRow(row.id, paper) : source.insertRow(paper))}
      onDelete={canManage ? remove : undefined}
    />
  )
}

function checkPaper({ title, issue_date, expiry_date }: FormValues) {
  if (isBlank(title)) return { ar: 'أدخل العنوان.', en: 'Enter a title.' }
  if (issue_date && expiry_date && textOf(expiry_date) < textOf(issue_date))
    return { ar: 'تاريخ الانتهاء قبل تاريخ الإصدار.', en: 'Expiry is before issue date.' }
  return null
}

const TYPE = { ar: 'النوع', en: 'Type' }
const TITLE = { ar: 'العنوان', en: 'Title' }

const PAPER_FIELDS = [
  {
    key: 'doc_type',
    label: TYPE,
    type: 'select',
    required: true,
    options: optionsOf(BRANCH_VOCAB.doc),
    default: 'other',
  },
  { key: 'title', label: TITLE, required: true },
  { key: 'doc_number', label: { ar: 'رقم الوثيقة', en: 'Document no.' } },
  { key: 'authority', label: { ar: 'الجهة المصدرة', en: 'Issuing authority' } },
  { key: 'issue_date', label: { ar: 'تاريخ الإصدار', en: 'Issue date' }, type: 'date' },
  { key: 'expiry_date', label: { ar: 'تاريخ الانتهاء', en: 'Expiry date' }, type: 'date' },
  { key: 'annual_fee', label: { ar: 'الرسوم السنوية', en: 'Annual fee' }, type: 'number' },
  { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
] satisfies CrudField<BranchDocument>[]

const paperColumns = (lang: Lang, today: string): ReportColumn<BranchDocument>[] => [
  { key: 'doc_type', label: TYPE, text: ({ doc_type }) => BRANCH_VOCAB.doc[doc_type][lang] },
  { key: 'title', label: TITLE, strong: true },
  { key: 'doc_number', label: { ar: 'الرقم', en: 'No.' }, ltr: true },
  { key: 'expiry_date', label: { ar: 'الانتهاء', en: 'Expiry' }, type: 'date' },
  chipColumn('state', { ar: 'الحالة', en: 'State' }, ({ status, expiry_date }) => [
    status === 'active' ? expiryChip(expiryState(expiry_date, today), lang) : { text: PAPER_STATUSES[status][lang] },
  ]),
]
