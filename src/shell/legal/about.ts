/*
 * Tells who owns and runs the service, with its registration, address and contact. The particulars
 * are put into the sentences once, when the module loads, and both languages draw on the same
 * record, so a corrected number changes in both.
 */
import { publisherAddressLine } from '../../foundation/reference/publisher'
import { PUBLISHER_DEFAULTS, PUBLISHER_ENTITY_EN } from '../../foundation/reference/publisherDefaults'
import { type LegalSection, legalSection } from './legalSection'

const publisher = PUBLISHER_DEFAULTS

/**
 * Unlike the other documents, this one is shown without numbers before its headings. The test of
 * dates looks for cr_issued and accepts one match, so the date should be mentioned once per
 * language. The English name and entity must hold no Arabic letters, or the test of languages
 * fails.
 */
export const ABOUT: LegalSection[] = [
  legalSection(
    'الجهة المالكة والمشغّلة',
    'Owner and operator',
    `نظام NAVO ERP مملوك ومشغَّل من ${publisher.name_ar} — ${publisher.entity_ar}.`,
    `NAVO ERP is owned and operated by ${publisher.name_en} — ${PUBLISHER_ENTITY_EN}.`,
  ),
  legalSection(
    'التسجيل',
    'Registration',
    `رقم السجل التجاري (الرقم الوطني الموحد): ${publisher.cr_number} — صادر بتاريخ ${publisher.cr_issued}. الرقم الضريبي: ${publisher.vat_number} — نافذ من ${publisher.vat_effective}.`,
    `Commercial registration (unified national number): ${publisher.cr_number}, issued ${publisher.cr_issued}. VAT number: ${publisher.vat_number}, effective ${publisher.vat_effective}.`,
  ),
  legalSection(
    'العنوان الوطني',
    'National address',
    `${publisherAddressLine('ar', publisher)} — رقم المبنى ${publisher.building_no}، الرقم الفرعي ${publisher.secondary_no}، العنوان المختصر ${publisher.short_address}.`,
    `${publisherAddressLine('en', publisher)} — building ${publisher.building_no}, secondary no. ${publisher.secondary_no}, short address ${publisher.short_address}.`,
  ),
  legalSection(
    'التواصل',
    'Contact',
    'للدعم والاستفسارات تواصل عبر قنوات الدعم المعروضة داخل المنصة.',
    'For support and enquiries use the support channels shown inside the platform.',
  ),
]
