import { APPROVAL_DEPARTMENTS, type ApprovalDepartment } from '../../foundation/access/permissions'
import type { ViewKey } from '../../foundation/access/views'
import type { Lang } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'

interface Sector {
  title: Record<Lang, string>
  subtitle: Record<Lang, string>
  /** Begins the test ids of its screens. */
  prefix: string
  /** Whoever approves for one of these departments edits; the server holds the same list (`app.sector_editors`). */
  editors: readonly ApprovalDepartment[]
  /** Its workspace opens when the database has all of them. */
  tables: readonly string[]
  /** Told as long as it hasn't, with the migration that makes them. */
  notReady: Record<Lang, string>
}

/** The industries that have a workspace of their own. */
export const SECTORS = {
  manufacturing: {
    title: { ar: 'التصنيع', en: 'Manufacturing' },
    subtitle: {
      ar: 'قوائم المواد وأوامر الإنتاج والتكلفة الفعلية والهدر — مرتبطة بالمخزون',
      en: 'Bills of materials, production orders, actual cost and scrap — linked to inventory',
    },
    prefix: 'mfg',
    editors: ['warehouse'],
    tables: ['mfg_work_centers', 'mfg_boms', 'mfg_bom_lines', 'mfg_orders'],
    notReady: {
      ar: 'التصنيع غير مفعّل في قاعدة البيانات بعد. نفّذ الملف 20261017800000_manufacturing.sql ثم أعد التحميل.',
      en: 'Manufacturing is not enabled in the database yet. Run 20261017800000_manufacturing.sql, then reload.',
    },
  },
  restaurant: {
    title: { ar: 'المطاعم والكافيهات', en: 'Restaurants & cafés' },
    subtitle: {
      ar: 'قائمة الطعام والوصفات والطاولات والطلبات — تُخصم المكوّنات من المخزون',
      en: 'Menu, recipes, tables and orders — ingredients are deducted from stock',
    },
    prefix: 'rest',
    editors: APPROVAL_DEPARTMENTS,
    tables: ['rest_tables', 'rest_menu_items', 'rest_orders'],
    notReady: {
      ar: 'وحدة المطاعم غير مفعّلة في قاعدة البيانات بعد. نفّذ ملف SQL الخاص بها (20261017900000_restaurant.sql) ثم أعد تحميل الصفحة.',
      en: 'The restaurant module is not enabled on the database yet. Run its SQL file (20261017900000_restaurant.sql) and reload the page.',
    },
  },
} satisfies { [View in ViewKey]?: Sector }

export type SectorKey = keyof typeof SECTORS

/** Whether the user changes anything in the workspace of a sector. Whoever may open it reads all of it. */
export function useCanEdit(sector: SectorKey): boolean {
  const { approvals } = useWorkspace().access
  const editors: readonly ApprovalDepartment[] = SECTORS[sector].editors
  return approvals.some(department => editors.includes(department))
}
