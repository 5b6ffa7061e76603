/*
 * Composes a plain-text letter in the language asked for, from the names of a company and its
 * owner. It does no encoding; the onboarding hub hands the text to whatsAppLink together with the
 * phone number.
 */
import type { Lang } from '../../foundation/text/language'

interface DataRequest {
  /**
   * Null or empty gives a general wording, so the letter reads "To connect your company to ZATCA".
   */
  company: string | null
  owner: string | null
  lang: Lang
}

/** The letter that asks a company for what its onboarding needs. */
export function zatcaDataRequestText({ company, owner, lang }: DataRequest): string {
  // English is used for 'en' alone, and any other language gets the Arabic letter. The two lists
  // ask for the same four things in the same order, so a change to one belongs in the other as
  // well.
  const lines =
    lang === 'en'
      ? [
          `Hello ${owner ?? ''},`,
          '',
          `To connect ${company || 'your company'} to ZATCA (Fatoora — Phase 2 e-invoicing) we need the following from you:`,
          '',
          '1) The one-time activation code (OTP) issued from the ZATCA Fatoora platform — its validity is limited, so please send it as soon as you generate it.',
          '2) The 15-digit VAT registration number.',
          '3) The official trade name exactly as on the commercial registration.',
          '4) The registered National Address.',
          '',
          'What happens next: we generate the certificate request (CSR) on a secure server. The private key is created and sealed inside an encrypted vault — we never see it or send it to anyone. Once ZATCA issues the certificate, your invoices switch to ZATCA-active automatically.',
          '',
          'Thank you — NAVO-ERP v3',
        ]
      : [
          `السلام عليكم ${owner ?? ''}،`,
          '',
          `لربط منشأة ${company || 'حضرتكم'} بهيئة الزكاة والضريبة والجمارك (منصة فاتورة — المرحلة الثانية) نحتاج منكم ما يلي:`,
          '',
          '1) رمز التفعيل المؤقت (OTP) المُصدر من منصة فاتورة التابعة للهيئة — صلاحيته محدودة، فنرجو إرساله لنا فور إصداره.',
          '2) الرقم الضريبي (15 خانة).',
          '3) الاسم التجاري الرسمي كما في السجل التجاري.',
          '4) العنوان الوطني المسجّل.',
          '',
          'ماذا يحدث بعد ذلك: نولّد طلب الشهادة (CSR) على خادم آمن، ويُنشأ المفتاح الخاص ويُحفظ داخل خزنة مشفّرة؛ لا نراه نحن ولا يُرسَل لأي جهة. وبمجرد أن تصدر الهيئة الشهادة تتحول فواتيركم تلقائياً إلى مفعّلة ومتوافقة مع الهيئة.',
          '',
          'شكراً لكم — NAVO-ERP v3',
        ]
  // Each entry becomes a line, and an empty one a blank line between paragraphs: ['a', '', 'b']
  // gives a, an empty line, then b.
  return lines.join('\n')
}
