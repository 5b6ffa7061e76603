import { KeyRound, Receipt, Store } from 'lucide-react'
import { useMemo } from 'react'
import type { Branch, PosRegister, Warehouse } from '../../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../../foundation/backend/useTenantTable'
import { Badge } from '../../../foundation/kit/Badge'
import { CrudListScreen } from '../../../foundation/lists/crud/CrudListScreen'
import { EDIT_ACTION } from '../../../foundation/lists/crud/CrudRowActions'
import type { CrudField, FormValues } from '../../../foundation/lists/crud/crudSpec'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { type Lang, useLanguage } from '../../../foundation/text/language'
import { coded } from '../../../foundation/text/ltr'
import { formatInt, textOf } from '../../../foundation/text/numbers'
import { SQL_REGISTERS } from '../flags'
import { backOfficeText } from '../texts'

interface RegistersManagerProps {
  /** Administrators. */
  canManage: boolean
  branches: Branch[]
  warehouses: Warehouse[]
}

interface ListedRegister extends PosRegister {
  branch: string
}

/** The points of sale of all branches. */
export function RegistersManager({ canManage, branches, warehouses }: RegistersManagerProps) {
  const { lang } = useLanguage()
  const {
    exists,
    rows: registers,
    ...source
  } = useOptionalTenantTable('pos_registers', { orderBy: 'code', ascending: true })
  const { rows: grants } = useOptionalTenantTable('pos_register_access')

  const rows = useMemo(() => {
    const nameOf = new Map(branches.map(({ id, name }) => [id, name]))
    return registers.map(register => ({ ...register, branch: nameOf.get(register.branch_id) ?? '—' }))
  }, [registers, branches])
  const fields = useMemo(() => registerFields(branches, warehouses), [branches, warehouses])
  const columns = useMemo(() => registerColumns(lang), [lang])

  return (
    <CrudListScreen
      id="pos-registers"
      title={{ ar: 'نقاط البيع', en: 'Registers' }}
      subtitle={{
        ar: 'كل نقطة بيع تتبع فرعًا ولها كود متسلسل (مثل BR01-POS01) وحد خصم وصلاحيات. وردية واحدة مفتوحة لكل نقطة في كل وقت.',
        en: 'Each register belongs to a branch and gets a sequential code (e.g. BR01-POS01), a discount cap and permissions. Only one shift can be open per register.',
      }}
      newLabel={{ ar: 'نقطة بيع جديدة', en: 'New register' }}
      notEnabled={exists === false}
      sqlFile={SQL_REGISTERS}
      {...listState(source)}
      kpis={[
        {
          id: 'active',
          icon: Receipt,
          label: backOfficeText(lang, 'active_registers'),
          value: formatInt(registers.filter(({ active }) => active).length),
        },
        {
          id: 'branches',
          icon: Store,
          label: backOfficeText(lang, 'branches'),
          value: formatInt(new Set(registers.map(({ branch_id }) => branch_id)).size),
        },
        {
          id: 'grants',
          icon: KeyRound,
          label: backOfficeText(lang, 'grants'),
          value: formatInt(grants.filter(({ active }) => active).length),
        },
      ]}
      fields={fields}
      validate={values => registerFault(values, warehouses)}
      rows={rows}
      columns={columns}
      searchKeys={['code', 'name']}
      exportName="pos-registers"
      canCreate={canManage}
      rowActions={canManage ? [EDIT_ACTION] : []}
      onSave={({ branch_id, ...register }, row) =>
        row ? source.updateRow(row.id, register) : source.insertRow({ ...register, branch_id })
      }
    />
  )
}

const warehousesOf = (branch: unknown, warehouses: Warehouse[]) =>
  warehouses.filter(({ branch_id, active }) => active && branch_id === branch)

function registerFault({ branch_id, warehouse_id, name, max_discount_pct }: FormValues, warehouses: Warehouse[]) {
  if (!branch_id) return { ar: 'اختر الفرع.', en: 'Choose a branch.' }
  if (!textOf(name).trim()) return { ar: 'أدخل اسم نقطة البيع.', en: 'Enter a register name.' }
  if (!warehouse_id && warehousesOf(branch_id, warehouses).length > 1)
    return {
      ar: 'للفرع أكثر من مستودع: اختر ما تبيع منه هذه النقطة.',
      en: 'The branch has several warehouses: choose the one that this register sells from.',
    }
  const cap = Number(textOf(max_discount_pct))
  return cap >= 0 && cap <= 100 ? null : { ar: 'نسبة الخصم بين 0 و100.', en: 'Discount cap must be 0–100.' }
}

/** Nothing for a company with one room. */
function warehouseHint(branches: Branch[], warehouses: Warehouse[]) {
  if (warehouses.length > 0)
    return { ar: 'ما تبيعه هذه النقطة يخرج من هذا المستودع.', en: 'What this register sells leaves this warehouse.' }
  if (branches.length > 1)
    return {
      ar: 'لكل فرع بضاعته؟ أضف مستودع الفرع في الإعدادات أولًا، فمنه تخرج مبيعاته.',
      en: 'Each branch has its own stock? First add its warehouse in Settings: its sales leave it.',
    }
}

const registerFields = (branches: Branch[], warehouses: Warehouse[]) =>
  [
    { key: 'name', label: { ar: 'اسم نقطة البيع', en: 'Register name' }, required: true },
    {
      key: 'branch_id',
      label:
        branches.length > 0
          ? { ar: 'الفرع', en: 'Branch' }
          : { ar: 'الفرع (أضفه أولًا من «إدارة الفروع»)', en: 'Branch (first add one under “Branches”)' },
      type: 'select',
      required: true,
      readOnlyOnEdit: true,
      options: ({ branch_id }) =>
        branches
          .filter(({ id, active }) => active || id === branch_id)
          .map(({ id, code, name }) => ({ v: id, l: coded(code, name) })),
      onChange(branch, fill) {
        const own = warehousesOf(branch, warehouses)
        fill({ warehouse_id: own.length === 1 ? own[0].id : '' })
      },
    },
    {
      key: 'warehouse_id',
      label: { ar: 'المستودع (اختياري)', en: 'Warehouse (optional)' },
      type: 'select',
      options: warehouses.map(({ id, name }) => ({ v: id, l: name })),
      hint: warehouseHint(branches, warehouses),
    },
    {
      key: 'max_discount_pct',
      type: 'number',
      default: 10,
      label: { ar: 'أقصى خصم مسموح (%)', en: 'Max discount allowed (%)' },
    },
    { key: 'allow_returns', label: { ar: 'يسمح بالمرتجعات', en: 'Allow returns' }, type: 'yes_no', default: true },
    {
      key: 'require_card_ref',
      type: 'yes_no',
      label: { ar: 'مرجع الشبكة إلزامي عند الدفع بالبطاقة', en: 'Card approval reference required' },
    },
    { key: 'active', label: { ar: 'فعّالة', en: 'Active' }, type: 'yes_no', default: true },
    { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' }, type: 'textarea' },
  ] satisfies CrudField<ListedRegister>[]

const registerColumns = (lang: Lang): ReportColumn<ListedRegister>[] => {
  const status = ({ active }: ListedRegister) =>
    active ? { ar: 'فعّالة', en: 'Active' }[lang] : { ar: 'موقوفة', en: 'Off' }[lang]
  return [
    { key: 'code', label: { ar: 'الكود', en: 'Code' }, strong: true, ltr: true },
    { key: 'name', label: { ar: 'الاسم', en: 'Name' }, card: 'plain' },
    { key: 'branch', label: { ar: 'الفرع', en: 'Branch' }, card: 'plain' },
    {
      key: 'max_discount_pct',
      label: { ar: 'حد الخصم', en: 'Discount cap' },
      ltr: true,
      text: ({ max_discount_pct: cap }) => (cap === null ? '—' : `${cap}%`),
    },
    {
      key: 'active',
      label: { ar: 'الحالة', en: 'Status' },
      text: status,
      render: register => <Badge tone={register.active ? 'good' : 'none'} text={status(register)} />,
    },
  ]
}
