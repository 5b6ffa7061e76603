import { refusalWords } from '../../foundation/kit/saveMessages'
import type { Lang } from '../../foundation/text/language'

/** The trades that a sample company can be loaded for. */
export const DEMO_ACTIVITIES = [
  { key: 'retail', ar: 'تجزئة وسوبرماركت', en: 'Retail / supermarket', available: true },
  { key: 'restaurant', ar: 'مطاعم وكافيهات', en: 'Restaurants & cafés', available: true },
  { key: 'contracting', ar: 'مقاولات', en: 'Contracting', available: true },
  { key: 'clinic', ar: 'عيادات', en: 'Clinics', available: true },
  { key: 'realestate', ar: 'عقارات', en: 'Real estate', available: true },
  { key: 'manufacturing', ar: 'مصانع', en: 'Manufacturing', available: true },
  { key: 'logistics', ar: 'شحن ولوجستيات', en: 'Shipping & logistics', available: true },
]

const DEMO_ERRORS: Record<string, Record<Lang, string>> = {
  demo_admin_only: {
    ar: 'فقط مالك الشركة أو مديرها يستطيع ذلك',
    en: 'Only the owner or an admin can do this',
  },
  demo_already_loaded: { ar: 'البيانات التجريبية محمّلة بالفعل', en: 'Demo data is already loaded' },
  demo_activity_unavailable: { ar: 'هذا النشاط غير متاح بعد', en: 'This activity is not available yet' },
}

/** What the user reads when sample data couldn't be loaded or deleted. */
export function demoErrorText(message: string | undefined, lang: Lang): string {
  const code = Object.keys(DEMO_ERRORS).find(known => message?.includes(known))
  if (code) return DEMO_ERRORS[code][lang]
  return refusalWords(message ?? '') || (lang === 'en' ? 'Failed' : 'تعذّر التنفيذ')
}
