import { lackedAuthority } from '../../foundation/access/permissions'
import { tabsOf } from '../../foundation/access/tabs'
import type { ViewKey } from '../../foundation/access/views'
import type { Lang } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'

/** How places are coded that people name all day, such as tables and work centres; the server takes no others. */
export const SECTOR_CODE = /^[A-Z0-9][A-Z0-9_-]{0,19}$/

interface Sector {
  title: Record<Lang, string>
  subtitle: Record<Lang, string>
  /** Begins the test ids of its screens. */
  prefix: string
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
    tables: ['rest_tables', 'rest_menu_items', 'rest_orders'],
    notReady: {
      ar: 'وحدة المطاعم غير مفعّلة في قاعدة البيانات بعد. نفّذ ملف SQL الخاص بها (20261017900000_restaurant.sql) ثم أعد تحميل الصفحة.',
      en: 'The restaurant module is not enabled on the database yet. Run its SQL file (20261017900000_restaurant.sql) and reload the page.',
    },
  },
  contracting: {
    title: { ar: 'المقاولات', en: 'Contracting' },
    subtitle: {
      ar: 'جدول الكميات والمستخلصات والمحتجز — مرتبطة بالمشاريع',
      en: 'Bill of quantities, progress certificates and retention — linked to projects',
    },
    prefix: 'con',
    tables: ['con_boq_items', 'con_certificates'],
    notReady: {
      ar: 'وحدة المقاولات غير مفعّلة على قاعدة البيانات بعد. شغّل ملف SQL الخاص بها (20261018000000_contracting.sql) ثم أعد تحميل الصفحة.',
      en: 'The contracting module is not enabled on the database yet. Run its SQL file (20261018000000_contracting.sql) and reload the page.',
    },
  },
  clinic: {
    title: { ar: 'العيادات والمراكز الطبية', en: 'Clinics & medical centres' },
    subtitle: {
      ar: 'المواعيد والمرضى والأطباء والخدمات وفاتورة زيارة مبسطة — بيانات إدارية فقط',
      en: 'Appointments, patients, doctors, services and a simple visit bill — administrative data only',
    },
    prefix: 'clinic',
    tables: ['clinic_doctors', 'clinic_services', 'clinic_patients', 'clinic_appointments'],
    notReady: {
      ar: 'وحدة العيادات غير مفعّلة بعد على قاعدة البيانات. شغّل ملف SQL الخاص بها (20261018100000_clinic.sql) ثم أعد تحميل الصفحة.',
      en: 'The clinic module is not enabled on the database yet. Run its SQL file (20261018100000_clinic.sql) and reload the page.',
    },
  },
  realestate: {
    title: { ar: 'العقارات والإيجارات', en: 'Real estate & rentals' },
    subtitle: {
      ar: 'العقارات والوحدات والمستأجرون وعقود الإيجار وجدول الأقساط والتحصيل',
      en: 'Properties, units, renters, lease contracts, rent schedule and collection',
    },
    prefix: 're',
    tables: ['re_properties', 're_units', 're_tenants', 're_leases', 're_installments'],
    notReady: {
      ar: 'وحدة العقارات غير مفعّلة على قاعدة البيانات بعد. شغّل ملف SQL الخاص بها (20261018200000_realestate.sql) في Supabase ثم أعد فتح الصفحة.',
      en: 'The real-estate module is not enabled on the database yet. Run its SQL file (20261018200000_realestate.sql) in Supabase, then reopen the page.',
    },
  },
} satisfies { [View in ViewKey]?: Sector }

export type SectorKey = keyof typeof SECTORS

/**
 * Whether the user changes anything in the workspace of a sector. Whoever may open it reads all of it. Its tabs say what
 * their buttons take; the server holds the same (`app.sector_editors`).
 */
export function useCanEdit(sector: SectorKey): boolean {
  const taken = tabsOf(sector).flatMap(({ takes = [] }) => takes)
  return lackedAuthority(useWorkspace(), taken) === undefined
}
