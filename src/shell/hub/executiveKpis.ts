import type { ViewKey } from '../../foundation/access/views'

interface KpiTile {
  ar: string
  en: string
  /** The screen behind the figure. */
  view: ViewKey
  shown: 'money' | 'number' | 'percent'
  /** Worrying as soon as it is above 0. */
  alert?: boolean
  /** The screen opens at this month, as the figure counts it. */
  ofMonth?: boolean
}

const KPIS = {
  monthSales: { ar: 'مبيعات الشهر', en: 'Sales this month', view: 'invoices', shown: 'money', ofMonth: true },
  monthExpenses: { ar: 'مصروفات الشهر', en: 'Expenses this month', view: 'expenses', shown: 'money', ofMonth: true },
  receivables: { ar: 'ذمم العملاء المستحقة', en: 'Receivables due', view: 'debtaging', shown: 'money' },
  headcount: { ar: 'الموظفون', en: 'Headcount', view: 'hr', shown: 'number' },
  saudisationPct: { ar: 'نسبة السعودة', en: 'Saudisation %', view: 'hr', shown: 'percent' },
  openRequests: { ar: 'طلبات قيد الاعتماد', en: 'Requests in approval', view: 'requests', shown: 'number' },
  overdueRequests: { ar: 'طلبات متأخرة', en: 'Overdue requests', view: 'requests', shown: 'number', alert: true },
  openVacancies: { ar: 'وظائف منشورة', en: 'Open vacancies', view: 'hr', shown: 'number' },
  pendingHiring: { ar: 'توظيف بانتظار الموارد', en: 'Hiring awaiting HR', view: 'hr', shown: 'number', alert: true },
  lowStock: { ar: 'أصناف تحت الحد الأدنى', en: 'Items below minimum', view: 'inventory', shown: 'number', alert: true },
  activeProjects: { ar: 'مشاريع نشطة', en: 'Active projects', view: 'projects', shown: 'number' },
  overdueTasks: {
    ar: 'مهام مشاريع متأخرة',
    en: 'Overdue project tasks',
    view: 'projects',
    shown: 'number',
    alert: true,
  },
} satisfies Record<string, KpiTile>

export type ExecutiveKpi = keyof typeof KPIS
/** What home tells administrators of their company, in this order; `home_figures` works it out. */
export const EXECUTIVE_KPIS: Record<ExecutiveKpi, KpiTile> = KPIS
