/** What a request for maintenance can be about. */
export const MAINTENANCE_KINDS = {
  breakdown: { ar: 'إصلاح عطل', en: 'Breakdown repair' },
  preventive: { ar: 'صيانة وقائية / دورية', en: 'Preventive / periodic' },
  emergency: { ar: 'صيانة طارئة', en: 'Emergency' },
  inspection: { ar: 'فحص ومعاينة', en: 'Inspection' },
  part_replace: { ar: 'استبدال قطعة', en: 'Part replacement' },
  install: { ar: 'تركيب وتجهيز', en: 'Installation / set-up' },
  cleaning_service: { ar: 'تنظيف وخدمة', en: 'Cleaning / servicing' },
  other: { ar: 'أخرى', en: 'Other' },
}

/**
 * Only the table's own codes are found, so an unknown code or an inherited name such as "toString"
 * gives an empty label. Any language but "en" gets the Arabic one.
 */
export function maintenanceKindLabel(code: string, lang: string): string {
  const kind = Object.entries(MAINTENANCE_KINDS).find(([key]) => key === code)?.[1]
  return kind?.[lang === 'en' ? 'en' : 'ar'] ?? ''
}
