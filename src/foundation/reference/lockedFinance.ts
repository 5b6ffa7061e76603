/*
 * Holds the finance sections that stay locked and builds what a company needs to ask for one: the
 * notice of its risk, the check of the requester's details and the text of the letter. The notice
 * and the letter share one lookup of the section and one choice of language, so both carry the
 * same risk and disclaimer. The letter doesn't check the requester itself; callers run
 * validateUnlockRequest for that.
 */
import type { Lang } from '../text/language'
import { textOf } from '../text/numbers'

/** Finance sections that open for a company only after the platform's operator approved a formal request. */
export const LOCKED_FEATURES = {
  coa: {
    title: { ar: 'دليل الحسابات المخصص', en: 'Custom chart of accounts' },
    risk: {
      ar: 'إضافة حسابات جديدة تدخل في القيود وميزان المراجعة. أي خطأ في تصنيفها يغيّر القوائم المالية ويصعب تصحيحه بعد الترحيل.',
      en: 'New accounts feed journal entries and the trial balance. A misclassified account changes the financial statements and is hard to correct after posting.',
    },
  },
  approval_limits: {
    title: { ar: 'حدود اعتماد المشتريات', en: 'Purchase approval limits' },
    risk: {
      ar: 'تحديد السقف المالي لكل معتمد. سقف مرتفع جداً يُضعف الرقابة، وسقف منخفض جداً يعطّل التوريد.',
      en: 'Sets the monetary ceiling per approver. A ceiling that is too high weakens control; too low stalls procurement.',
    },
  },
}

/**
 * Letters carry this text with UNLOCK_LETTER_VERSION. Changing the wording without a new version
 * would leave two texts under one version.
 */
const UNLOCK_DISCLAIMER = {
  ar: 'أقرّ بأن هذا القسم يؤثر على السجلات المحاسبية والرقابية لمنشأتي، وأن مزوّد المنصة لا يتحمل أي مسؤولية عن القرارات المتخذة فيه ولا عن نتائجها المالية أو النظامية أو الضريبية، وأنني سأعهد بإدارته إلى مدير مالي أو مدقق حسابات مؤهل، وأن طلبي وبياناتي سيُحفظان سجلاً رسمياً قد يُطلب من الجهات النظامية.',
  en: "I acknowledge that this section affects my organisation's accounting and control records, that the platform provider accepts no liability for decisions taken in it or their financial, regulatory or tax consequences, that I will entrust its management to a qualified finance manager or auditor, and that this request and my details are kept as an official record that may be produced to regulators.",
}

/** Stored with each request, so that the wording it was signed under stays known. */
export const UNLOCK_LETTER_VERSION = '2026-10-v1'

/** The migration that brings the tables of these sections, for the notice that they are missing. */
export const LOCKED_FINANCE_SQL = '20261015200000_locked_finance.sql'

/**
 * Searches the object's own entries, because indexing it with a key such as "constructor" would
 * find an inherited member instead of nothing.
 */
const featureOf = (key: string) => Object.entries(LOCKED_FEATURES).find(([feature]) => feature === key)?.[1]
/**
 * Whatever isn't exactly "en" becomes Arabic, so a text is found for any language passed in.
 */
const langOf = (lang: string): Lang => (lang === 'en' ? 'en' : 'ar')

/**
 * An unknown section gets an empty risk but still the disclaimer, so a filled result doesn't prove
 * that the section exists.
 */
export const unlockNotice = (feature: string, lang = 'ar'): { risk: string; disclaimer: string } => ({
  risk: featureOf(feature)?.risk[langOf(lang)] ?? '',
  disclaimer: UNLOCK_DISCLAIMER[langOf(lang)],
})

/** A national ID or an iqama. */
const isSaudiIdNumber = (value: unknown): boolean => /^[12]\d{9}$/.test(textOf(value).trim())

interface UnlockRequester {
  name?: string | null
  title?: string | null
  idNumber?: string | null
}

type UnlockRequestError = 'name' | 'title' | 'id' | 'ack'

/**
 * Collects every error instead of stopping at the first, in the order name, title, id, ack. An
 * empty list means the request is complete.
 */
export function validateUnlockRequest(request: UnlockRequester & { ack?: boolean }): UnlockRequestError[] {
  const errors: UnlockRequestError[] = []
  // Trimming comes first, since outer spaces would add empty parts to the split and let two names
  // count as three or more.
  if (textOf(request.name).trim().split(/\s+/).length < 3) errors.push('name')
  if (textOf(request.title).trim().length < 2) errors.push('title')
  if (!isSaudiIdNumber(request.idNumber)) errors.push('id')
  if (!request.ack) errors.push('ack')
  return errors
}

const LETTER = {
  ar: {
    unlock: 'طلب رسمي لفتح',
    company: 'المنشأة',
    by: 'مقدّم الطلب',
    id: 'هوية/إقامة',
    risks: 'المخاطر',
    version: 'إصدار الخطاب',
  },
  en: {
    unlock: 'Formal request to unlock',
    company: 'Company',
    by: 'Requested by',
    id: 'ID/Iqama',
    risks: 'Risks',
    version: 'Letter version',
  },
}

/** The letter that a request is filed with; empty for a section that isn't locked. */
export function unlockLetterText(
  feature: string,
  requester: UnlockRequester & { company?: string | null },
  lang = 'ar',
): string {
  const locked = featureOf(feature)
  // Has to come before the notice is used, which would supply a disclaimer even for an unknown
  // section.
  if (!locked) return ''
  const words = LETTER[langOf(lang)]
  const { risk, disclaimer } = unlockNotice(feature, lang)
  const [name, title, idNumber, company] = [requester.name, requester.title, requester.idNumber, requester.company].map(
    textOf,
  )
  // The order of the lines is fixed: the test reads the version at index 7.
  return [
    `${words.unlock}: ${locked.title[langOf(lang)]}`,
    `${words.company}: ${company}`,
    `${words.by}: ${name} — ${title} — ${words.id} ${idNumber}`,
    '',
    `${words.risks}: ${risk}`,
    '',
    disclaimer,
    `${words.version}: ${UNLOCK_LETTER_VERSION}`,
  ].join('\n')
}
