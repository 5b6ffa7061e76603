/*
 * Holds the wording of the settings forms and of the seller notice, each as a pair of Arabic and
 * English. Some keys are more than names for texts: they are the codes in which the server states
 * a problem, so the same table words the notice and the refusals. The labels of the publisher's
 * fields have a table of their own, keyed by field.
 */
import { addRefusals } from '../../foundation/forms/saveMessages'
import type { PublisherInfo } from '../../foundation/reference/publisherDefaults'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * SellerNotice looks the server's code up among these keys: seller_without_vat_day finds its own
 * text, an unknown code falls back to seller_is_made_up. Renaming a seller_ key here alone would
 * therefore show the wrong reason. The texts vat_effective_hint and vat_number_missing put into
 * words the rule that PublisherForm tests with lacksNumber, so they have to change along with it.
 */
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
  vat_effective_hint: [
    'من لم يُسجَّل في الضريبة بعد يُدخل يوماً لم يحِن، ويترك الرقم الضريبي فارغاً.',
    'Whoever isn’t registered yet enters a day to come and leaves the VAT number empty.',
  ],
  vat_number_missing: [
    'أدخل الرقم الضريبي، أو يوماً لم يحِن لنفاذ التسجيل إن لم تُسجَّل بعد',
    'Enter the VAT number, or a day to come as the VAT effective date if you aren’t registered yet',
  ],
  enter_details: ['إدخال البيانات', 'Enter details'],
  vat_title: ['ضريبة مبيعات المنصة', 'VAT on the platform’s sales'],
  vat_percent: ['نسبة الضريبة (%)', 'VAT rate (%)'],
  vat_invalid: ['نسبة الضريبة غير صحيحة', 'Invalid VAT rate'],

  seller_is_made_up: [
    'لا تصدر فواتير قبل إدخال بيانات شركتك: اسم البائع ورقماه هنا مُختلَقة.',
    'No invoice can be issued before you enter your company’s details: the seller’s name and numbers here are made up.',
  ],
  seller_without_vat_number: [
    'لا تصدر فاتورة بضريبة دون رقمك الضريبي. أدخله، أو يوماً لم يحِن لنفاذ التسجيل إن لم تُسجَّل بعد.',
    'No invoice with VAT can be issued without your VAT number. Enter it, or a day to come as the VAT effective date if you aren’t registered yet.',
  ],
  seller_without_vat_day: [
    'لا تصدر فواتير قبل إدخال تاريخ نفاذ تسجيلك الضريبي.',
    'No invoice can be issued before you enter since when you are registered for VAT.',
  ],
  publisher_days: ['التاريخ غير صحيح', 'This is no date'],
})
// Gives these four codes to the module that words failed saves, beside the texts that explain
// them. As const keeps them literal keys; as plain strings they would no longer be tied to the
// table.
addRefusals(
  settingsText,
  ...(['seller_is_made_up', 'seller_without_vat_number', 'seller_without_vat_day', 'publisher_days'] as const),
)

/**
 * PublisherForm looks up a label for each name in PUBLISHER_FIELDS, and that list, not the order
 * here, sets the order of the form.
 */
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
