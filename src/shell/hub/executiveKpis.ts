import type { ViewKey } from '../../foundation/access/views'
import type {
  Employee,
  ExpenseRow,
  InventoryItem,
  Project,
  ProjectTask,
  RequestStep,
  SalesInvoice,
  Vacancy,
  WorkflowRequest,
} from '../../foundation/backend/schema'
import { minStockOf } from '../../foundation/stock'
import { functionalAmountOf } from '../../foundation/tax/currency'
import { todayISO } from '../../foundation/text/dates'
import { num } from '../../foundation/text/numbers'
import { overdueRequests } from '../../requests/workflow'

export interface ExecutiveInput {
  agingRows: { totalOutstanding: number }[]
  invoices: SalesInvoice[]
  expenses: ExpenseRow[]
  requests: WorkflowRequest[]
  steps: RequestStep[]
  hiring: Vacancy[]
  employees: Employee[]
  inventory: InventoryItem[]
  projects: Project[]
  tasks: ProjectTask[]
}

interface KpiTile {
  ar: string
  en: string
  /** The screen behind the figure. */
  view?: ViewKey
  shown: 'money' | 'number' | 'percent'
  /** Worrying as soon as it is above 0. */
  alert?: boolean
}

const KPIS = {
  monthSales: { ar: 'مبيعات الشهر', en: 'Sales this month', view: 'invoices', shown: 'money' },
  monthExpenses: { ar: 'مصروفات الشهر', en: 'Expenses this month', view: 'expenses', shown: 'money' },
  receivables: { ar: 'ذمم العملاء المستحقة', en: 'Receivables due', view: 'debtaging', shown: 'money' },
  headcount: { ar: 'الموظفون', en: 'Headcount', view: 'hr', shown: 'number' },
  saudisationPct: { ar: 'نسبة السعودة', en: 'Saudisation %', view: 'hr', shown: 'percent' },
  openRequests: { ar: 'طلبات قيد الاعتماد', en: 'Requests in approval', view: 'requests', shown: 'number' },
  overdueRequests: { ar: 'طلبات متأخرة', en: 'Overdue requests', view: 'requests', shown: 'number', alert: true },
  openVacancies: { ar: 'وظائف منشورة', en: 'Open vacancies', view: 'hr', shown: 'number' },
  pendingHiring: { ar: 'توظيف بانتظار الموارد', en: 'Hiring awaiting HR', view: 'hr', shown: 'number', alert: true },
  lowStock: { ar: 'أصناف تحت الحد الأدنى', en: 'Items below minimum', view: 'inventory', shown: 'number', alert: true },
  activeProjects: { ar: 'مشاريع نشطة', en: 'Active projects', shown: 'number' },
  overdueTasks: { ar: 'مهام مشاريع متأخرة', en: 'Overdue project tasks', shown: 'number', alert: true },
} satisfies Record<string, KpiTile>

export type ExecutiveKpi = keyof typeof KPIS
export const EXECUTIVE_KPIS: Record<ExecutiveKpi, KpiTile> = KPIS

const round = (value: number, decimals: number): number => Math.round(value * 10 ** decimals) / 10 ** decimals

export function executiveKpis(
  input: ExecutiveInput,
  today = todayISO(),
  now = Date.now(),
): Record<ExecutiveKpi, number> {
  const thisMonth = (row: { date: string | null }) => !!row.date?.startsWith(today.slice(0, 7))
  const count = <R>(rows: R[], test: (row: R) => boolean) => rows.filter(test).length
  const sum = <R>(rows: R[], value: (row: R) => unknown) =>
    round(
      rows.reduce((all, row) => all + num(value(row)), 0),
      2,
    )

  const active = input.employees.filter(employee => employee.active !== false)
  return {
    monthSales: sum(
      input.invoices.filter(invoice => invoice.status === 'active' && thisMonth(invoice)),
      invoice => functionalAmountOf(invoice),
    ),
    monthExpenses: sum(input.expenses.filter(thisMonth), expense => expense.amount),
    receivables: sum(input.agingRows, row => row.totalOutstanding),
    headcount: active.length,
    saudisationPct: active.length ? round((count(active, ({ is_saudi }) => !!is_saudi) / active.length) * 100, 1) : 0,
    openRequests: count(input.requests, ({ status }) => status === 'in_progress'),
    overdueRequests: overdueRequests(input.requests, input.steps, now).length,
    openVacancies: count(input.hiring, ({ status }) => status === 'approved'),
    pendingHiring: count(input.hiring, ({ status }) => status === 'pending_hr'),
    lowStock: count(input.inventory, item => num(item.qty) <= minStockOf(item)),
    activeProjects: count(input.projects, ({ status }) => status === 'active'),
    overdueTasks: count(
      input.tasks,
      ({ status, due_date }) => status === 'open' && !!due_date && due_date.slice(0, 10) < today,
    ),
  }
}
