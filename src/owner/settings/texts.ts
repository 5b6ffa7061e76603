import type { PublisherInfo } from '../../foundation/reference/publisherDefaults'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const settingsText = moduleTexts({
  publisher_title: ['بيانات الشركة المالكة للنظام', 'Company that owns the system'],
  publisher_note: [
    'هوية مالك الخدمة وصاحب حقوقها، وتظهر في تذييل النظام وصفحة الدخول. ليست بيانات العملاء: كل عميل يُدخل بياناته الرسمية بنفسه.',
    'The identity and rights holder of the service, shown in the footer and on the sign-in page. These aren’t customers’ data: each customer enters its own official data.',
  ],
  publisher_saved: [
    'حُفظت بيانات الشركة المالكة وتظهر في تذييل النظام',
    'Owner company details saved; shown in the footer',
  ],
  publisher_reset: ['استعادة البيانات الرسمية', 'Restore the official details'],
  publisher_missing: [
    'نفّذ ملف 20261026100000_platform_publisher_info.sql في Supabase أولاً.',
    'Run 20261026100000_platform_publisher_info.sql in Supabase first.',
  ],
  vat_title: ['ضريبة مبيعات المنصة', 'VAT on the platform’s sales'],
  vat_percent: ['نسبة الضريبة (%)', 'VAT rate (%)'],
  vat_invalid: ['نسبة الضريبة غير صحيحة', 'Invalid VAT rate'],
})

export const publisherText = moduleTexts<keyof PublisherInfo>({
  name_ar: ['الاسم النظامي (عربي)', 'Legal name (Arabic)'],
  name_en: ['الاسم (إنجليزي)', 'Name (English)'],
  entity_ar: ['نوع الكيان', 'Entity type'],
  cr_number: ['رقم السجل التجاري / الرقم الوطني الموحد', 'CR / unified national number'],
  cr_issued: ['تاريخ إصدار السجل', 'CR issue date'],
  vat_number: ['الرقم الضريبي', 'VAT number'],
  vat_effective: ['تاريخ نفاذ التسجيل الضريبي', 'VAT effective date'],
  short_address: ['العنوان المختصر', 'Short address'],
  building_no: ['رقم المبنى', 'Building no.'],
  secondary_no: ['الرقم الفرعي', 'Secondary no.'],
  postal_code: ['الرمز البريدي', 'Postal code'],
  street_ar: ['الشارع (عربي)', 'Street (Arabic)'],
  street_en: ['الشارع (إنجليزي)', 'Street (English)'],
  district_ar: ['الحي (عربي)', 'District (Arabic)'],
  district_en: ['الحي (إنجليزي)', 'District (English)'],
  city_ar: ['المدينة (عربي)', 'City (Arabic)'],
  city_en: ['المدينة (إنجليزي)', 'City (English)'],
  country_ar: ['الدولة (عربي)', 'Country (Arabic)'],
  country_en: ['الدولة (إنجليزي)', 'Country (English)'],
})
