import type { MarketingObjective, MarketingPlan } from '../../foundation/backend/schema'
import type { StatusTable } from '../../foundation/records/statuses'
import type { Bilingual } from '../../foundation/text/language'

export const PLAN_STATUSES: StatusTable<MarketingPlan['status']> = {
  draft: { ar: 'مسودة', en: 'Draft', tone: 'none', next: ['submitted'] },
  submitted: { ar: 'مرفوعة للاعتماد', en: 'Submitted', tone: 'warn', next: ['approved', 'draft'] },
  approved: { ar: 'معتمدة', en: 'Approved', tone: 'good', next: ['draft', 'closed'] },
  closed: { ar: 'مغلقة', en: 'Closed', tone: 'off', next: [] },
}

export const PERIOD_TYPES: Record<MarketingPlan['period_type'], Bilingual> = {
  annual: { ar: 'سنوية', en: 'Annual' },
  quarterly: { ar: 'ربعية', en: 'Quarterly' },
  monthly: { ar: 'شهرية', en: 'Monthly' },
}

/** By what an objective is measured. */
export const OBJECTIVE_METRICS: Record<MarketingObjective['metric'], Bilingual> = {
  leads: { ar: 'عملاء محتملون', en: 'Leads' },
  won_customers: { ar: 'عملاء مكسوبون', en: 'Won customers' },
  revenue: { ar: 'إيراد مُقدَّر (قيمة العملاء المكسوبين)', en: 'Estimated revenue (won lead value)' },
  spend: { ar: 'الإنفاق', en: 'Spend' },
  manual: { ar: 'يدوي (أدخل المتحقق بنفسك)', en: 'Manual (you enter the actual)' },
}
