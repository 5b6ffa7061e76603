import { addRefusals, failureReason } from '../../foundation/forms/saveMessages'
import type { Lang } from '../../foundation/text/language'
import { settingsText } from './texts'

/** The trades that a sample company can be loaded for. */
export const DEMO_ACTIVITIES = [
  { key: 'retail', ar: 'تجزئة وسوبرماركت', en: 'Retail / supermarket' },
  { key: 'restaurant', ar: 'مطاعم وكافيهات', en: 'Restaurants & cafés' },
  { key: 'contracting', ar: 'مقاولات', en: 'Contracting' },
  { key: 'clinic', ar: 'عيادات', en: 'Clinics' },
  { key: 'realestate', ar: 'عقارات', en: 'Real estate' },
  { key: 'manufacturing', ar: 'مصانع', en: 'Manufacturing' },
  { key: 'logistics', ar: 'شحن ولوجستيات', en: 'Shipping & logistics' },
]

const DEMO_ERRORS = [
  'demo_admin_only',
  'demo_already_loaded',
  'demo_activity_unavailable',
  'demo_period_locked',
] as const
addRefusals(settingsText, ...DEMO_ERRORS)

/** What the user reads when sample data couldn't be loaded or deleted. */
export const demoErrorText = (message: string | undefined, lang: Lang): string =>
  // That a period is closed doesn't say what samples have to do with it.
  message
    ? failureReason(message.replace('period_locked', 'demo_period_locked'), lang)
    : settingsText(lang, 'demo_failed')
