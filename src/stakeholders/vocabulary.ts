import type {
  ProfitPeriod,
  Stakeholder,
  StakeholderAsset,
  StakeholderContract,
  StakeholderDocument,
  StakeholderMovement,
} from '../foundation/backend/schema'
import { CANCELLED } from '../foundation/records/cancelled'
import type { StatusTable } from '../foundation/records/statuses'
import type { Lang } from '../foundation/text/language'

type Labels<Key extends string> = Record<Key, Record<Lang, string>>

export const STAKEHOLDER_KINDS: Labels<Stakeholder['kind']> = {
  owner: { ar: 'مالك', en: 'Owner' },
  partner: { ar: 'شريك', en: 'Partner' },
  shareholder: { ar: 'مساهم', en: 'Shareholder' },
  investor: { ar: 'مستثمر', en: 'Investor' },
  contractor: { ar: 'متعاقد', en: 'Contractor' },
  lender: { ar: 'مُقرض', en: 'Lender' },
  other: { ar: 'أخرى', en: 'Other' },
}

type Side = StakeholderMovement['direction']

/** The movements of an account, in the order in which they are offered. An adjustment has no side of its own. */
export const MOVEMENT_KINDS: Record<StakeholderMovement['kind'], Record<Lang, string> & { side?: Side }> = {
  contribution: { side: 'credit', ar: 'مساهمة / إيداع رأس مال', en: 'Contribution' },
  profit_share: { side: 'credit', ar: 'حصة أرباح', en: 'Profit share' },
  expense_paid: { side: 'credit', ar: 'مصروف دفعه عن الشركة', en: 'Expense paid for the company' },
  loan: { side: 'credit', ar: 'قرض للشركة', en: 'Loan to the company' },
  withdrawal: { side: 'debit', ar: 'سحب', en: 'Withdrawal' },
  expense_charged: { side: 'debit', ar: 'مصروف شخصي على حسابه', en: 'Personal expense charged' },
  repayment: { side: 'debit', ar: 'سداد قرض / ردّ مبلغ', en: 'Repayment' },
  adjustment: { ar: 'تسوية', en: 'Adjustment' },
}

/** The side of a movement: that of its kind, or the chosen one. */
export const movementDirection = (kind: StakeholderMovement['kind'], chosen: string): Side =>
  MOVEMENT_KINDS[kind].side ?? (chosen === 'debit' ? 'debit' : 'credit')

/** What a movement is called; one that the books took back goes against its kind. */
export function movementName(
  { kind, direction, takes_back }: Pick<StakeholderMovement, 'kind' | 'direction'> & Partial<StakeholderMovement>,
  lang: Lang,
): string {
  const name = MOVEMENT_KINDS[kind][lang]
  if (!takes_back && movementDirection(kind, direction) === direction) return name
  return `${name} (${lang === 'ar' ? 'قيد عكسي' : 'reversal'})`
}

export const MOVEMENT_STATUSES: StatusTable<StakeholderMovement['status']> = {
  pending: { ar: 'بانتظار الاعتماد', en: 'Pending approval', tone: 'warn', next: ['posted', 'rejected'] },
  posted: { ar: 'معتمدة', en: 'Posted', tone: 'good', next: [] },
  rejected: { ar: 'مرفوضة', en: 'Rejected', tone: 'risk', next: [] },
}

export const PAYMENT_METHODS: Labels<StakeholderMovement['method']> = {
  cash: { ar: 'نقداً (الصندوق)', en: 'Cash' },
  bank: { ar: 'بنك', en: 'Bank' },
  other: { ar: 'بدون حركة نقدية', en: 'No cash movement' },
}

export const PERIOD_STATUSES: StatusTable<ProfitPeriod['status']> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'warn', next: ['closed'] },
  closed: { ar: 'مقفلة', en: 'Closed', tone: 'good', next: [] },
}

export const ASSET_KINDS: Labels<StakeholderAsset['kind']> = {
  property: { ar: 'عقار', en: 'Property' },
  vehicle: { ar: 'مركبة', en: 'Vehicle' },
  equipment: { ar: 'معدات', en: 'Equipment' },
  investment: { ar: 'استثمار', en: 'Investment' },
  other: { ar: 'أخرى', en: 'Other' },
}

export const ASSET_STATUSES: StatusTable<StakeholderAsset['status']> = {
  active: { ar: 'قائم', en: 'Active', tone: 'good' },
  sold: { ar: 'مباع', en: 'Sold', tone: 'none' },
  disposed: { ar: 'مُستبعد', en: 'Disposed', tone: 'none' },
}

export const CONTRACT_KINDS: Labels<StakeholderContract['kind']> = {
  partnership: { ar: 'شراكة', en: 'Partnership' },
  shareholders: { ar: 'اتفاقية مساهمين', en: 'Shareholders' },
  contractor: { ar: 'مقاولة / تعاقد', en: 'Contractor' },
  lease: { ar: 'إيجار', en: 'Lease' },
  loan: { ar: 'قرض', en: 'Loan' },
  other: { ar: 'أخرى', en: 'Other' },
}

export const CONTRACT_STATUSES: StatusTable<StakeholderContract['status']> = {
  active: { ar: 'ساري', en: 'Active', tone: 'good' },
  ended: { ar: 'منتهٍ', en: 'Ended', tone: 'none' },
  cancelled: CANCELLED,
}

export const DOCUMENT_KINDS: Labels<StakeholderDocument['kind']> = {
  id: { ar: 'هوية', en: 'ID' },
  cr: { ar: 'سجل تجاري', en: 'Commercial register' },
  bank: { ar: 'بنكي', en: 'Bank' },
  minutes: { ar: 'محضر اجتماع', en: 'Minutes' },
  statement: { ar: 'كشف', en: 'Statement' },
  other: { ar: 'أخرى', en: 'Other' },
}
