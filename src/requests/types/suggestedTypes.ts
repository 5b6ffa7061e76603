/*
 * Keeps a fixed list of common request types, filters out those a company already has and turns a
 * chosen one into a record for saving. Each entry names only its departments in order; the stages
 * are built from them at the end. A stage's key is the department plus its position, so that a
 * department could occur twice, while the owner's is plain 'owner': a purchase request gets
 * warehouse0, finance1 and owner.
 */
import type { RequestTypeDraft } from '../answers'
import type { RequestDepartment, TargetModule } from '../workflow'

interface SuggestedType {
  /**
   * The only thing compared with the company's types. A renamed type stays recognised, but a code
   * changed here is offered again to those who have the old one.
   */
  code: string
  name_ar: string
  name_en: string
  target_module: TargetModule
  /** Who approves, first to last. */
  departments: RequestDepartment[]
}

/**
 * The departments come last as a rest parameter, so their order in the call is the order of
 * approval.
 */
const suggest = (
  code: string,
  name_ar: string,
  name_en: string,
  target_module: TargetModule,
  ...departments: RequestDepartment[]
): SuggestedType => ({ code, name_ar, name_en, target_module, departments })

/** Kinds of request that most companies need sooner or later. */
const SUGGESTED_TYPES = [
  suggest('purchase', 'طلب شراء', 'Purchase request', 'procurement', 'warehouse', 'finance', 'owner'),
  suggest('payment', 'طلب صرف دفعة', 'Payment request', 'finance', 'finance', 'owner'),
  suggest('petty_cash', 'عهدة نقدية', 'Petty cash request', 'finance', 'finance', 'owner'),
  suggest('expense_claim', 'مطالبة تعويض مصروف', 'Expense reimbursement', 'finance', 'finance', 'owner'),
  suggest('overtime', 'عمل إضافي', 'Overtime', 'hr', 'hr', 'owner'),
  suggest('business_trip', 'مهمة عمل / سفر', 'Business trip', 'hr', 'hr', 'owner'),
  suggest('salary_cert', 'شهادة / خطاب تعريف بالراتب', 'Salary certificate', 'hr', 'hr', 'owner'),
  suggest('training', 'طلب دورة تدريبية', 'Training request', 'hr', 'hr', 'owner'),
  suggest('transfer', 'نقل / ترقية', 'Transfer / promotion', 'hr', 'hr', 'owner'),
  suggest('resignation', 'استقالة', 'Resignation', 'hr', 'hr', 'owner'),
  suggest('asset', 'طلب جهاز / أصل', 'Equipment / asset', 'inventory', 'warehouse', 'owner'),
]

/**
 * The `Record` type makes the compiler ask for labels as soon as a department is added.
 */
const STAGE_LABELS: Record<RequestDepartment, { label_ar: string; label_en: string }> = {
  hr: { label_ar: 'اعتماد الموارد البشرية', label_en: 'HR approval' },
  warehouse: { label_ar: 'اعتماد المستودعات', label_en: 'Warehouse approval' },
  finance: { label_ar: 'اعتماد المالية', label_en: 'Finance approval' },
  owner: { label_ar: 'اعتماد المدير العام', label_en: 'General manager approval' },
}

/** The type as it is saved, with a flow that can be changed later. */
export const suggestedTypeRecord = ({ departments, ...type }: SuggestedType): RequestTypeDraft => ({
  ...type,
  active: true,
  stages: departments.map((department, at) => ({
    key: department === 'owner' ? department : `${department}${at}`,
    department,
    ...STAGE_LABELS[department],
  })),
})

/** Those that the company doesn't have yet, in use or not. */
export const missingSuggestedTypes = (types: { code: string }[]): SuggestedType[] =>
  SUGGESTED_TYPES.filter(({ code }) => types.every(type => type.code !== code))
