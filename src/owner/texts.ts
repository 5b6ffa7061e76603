/*
 * Keeps the Arabic and English wording that the console's screens share and hands it out in the
 * language of the page. Each entry is a pair, Arabic first and English second, and the order
 * matters because nothing else marks which is which. `consoleText` needs the language and a key;
 * `useConsoleText` supplies the language, so a component passes the key alone. Keys that begin
 * with `err_` hold the sentences for failures, and several of them say what did not happen, so
 * that the operator knows whether to start again.
 */
import { useLanguage } from '../foundation/text/language'
import { moduleTexts } from '../foundation/text/moduleTexts'

/** What several screens of the console say. Each panel keeps its own texts beside it. */
export const consoleText = moduleTexts({
  console_title: ['لوحة مالك المنصة', 'Owner Console'],
  side_hide: ['إخفاء القائمة (Ctrl+B)', 'Hide menu (Ctrl+B)'],
  side_show: ['إظهار القائمة (Ctrl+B)', 'Show menu (Ctrl+B)'],
  open_workspace: ['فتح مساحة العمل', 'Open workspace'],
  sign_out: ['تسجيل الخروج', 'Sign out'],

  g_overview: ['نظرة عامة', 'Overview'],
  g_tenants: ['المشتركون والامتثال', 'Subscribers & Compliance'],
  g_money: ['الإيرادات والمدفوعات', 'Revenue & Payments'],
  nav_cockpit: ['لوحة القيادة المالية', 'Financial Cockpit'],
  nav_zatca: ['بوابة ZATCA', 'ZATCA Gateway'],
  nav_unlocks: ['طلبات الفتح الرسمية', 'Unlock requests'],
  nav_stklinks: ['طلبات ربط القابضة', 'Holding link requests'],
  nav_requests: ['طلبات العملاء والدعم', 'Customer requests & support'],
  nav_ledger: ['دفتر المنصة', 'Platform Ledger'],
  nav_accounting: ['محاسبة المنصة', 'Platform accounting'],
  nav_offers: ['العروض المعلنة', 'Public offers'],
  nav_ads: ['استوديو الإعلانات', 'Ad studio'],

  plan: ['الباقة', 'Plan'],
  plan_monthly: ['شهرية', 'Monthly'],
  plan_yearly: ['سنوية', 'Yearly'],

  saved: ['تم الحفظ', 'Saved'],
  company: ['الشركة', 'Company'],
  status: ['الحالة', 'Status'],
  email: ['البريد الإلكتروني', 'E-mail'],
  phone: ['الجوال', 'Mobile'],
  err_generic: ['تعذّر تنفيذ العملية', 'The operation could not be completed'],

  // What the operators' own edge functions answer with.
  err_no_csr_on_file: [
    'لا يوجد CSR لهذا المشترك — ولّده أولاً',
    'No CSR on file for this subscriber — generate one first',
  ],
  err_invalid_vat_number: ['الرقم الضريبي يجب أن يكون 15 رقماً', 'The VAT number must be 15 digits'],
  err_missing_fields: ['حقول ناقصة', 'Missing fields'],
  err_not_authorized: [
    'حسابك غير مصرّح له بهذه العملية على الخادم',
    'Your account is not authorized for this operation on the server',
  ],
  err_missing_auth_token: ['انتهت الجلسة — أعد تسجيل الدخول', 'Session expired — sign in again'],
  err_invalid_or_expired_token: ['انتهت الجلسة — أعد تسجيل الدخول', 'Session expired — sign in again'],
  err_invalid_email: ['بريد غير صالح', 'Invalid e-mail'],
  err_login_account_not_found: ['لا يوجد حساب دخول لهذا البريد', 'No login account exists for this e-mail'],
  err_tenant_not_found: ['المشترك غير موجود', 'Subscriber not found'],
  err_too_long_for_certificate: [
    'الاسم أو العنوان أو النشاط أطول مما تتسع له الشهادة',
    'A name, address or category is longer than a certificate can hold',
  ],
  err_vault_not_configured: [
    'لم يُنشأ مفتاح: سر الخزنة غير مضبوط على الخادم (ZATCA_KEY_SECRET)',
    "No key was made: the vault's secret isn't set on the server (ZATCA_KEY_SECRET)",
  ],
  err_authority_not_configured: [
    'لم يُرسل شيء: عنوان الهيئة لهذه البيئة غير مضبوط على الخادم',
    "Nothing was sent: the authority's address for this environment isn't set on the server",
  ],
  err_authority_unreachable: [
    'لم تستجب الهيئة. حاول مرة أخرى، وقد يلزم رمز جديد',
    "The authority didn't answer. Try again; that may take a new code",
  ],
  err_authority_unclear: [
    'أجابت الهيئة دون شهادة؛ لم يُفعَّل شيء',
    'The authority answered without a certificate; nothing was activated',
  ],
  err_authority_refused: ['رفضت الهيئة الطلب', 'The authority refused the request'],
  err_request_replaced: [
    'أُنشئ طلب أحدث في هذه الأثناء؛ فعّله برمز جديد',
    'A newer request was made meanwhile. Activate that one with a new code',
  ],
  err_active_by_now: [
    'صار هذا المشترك مفعّلاً في هذه الأثناء؛ أكّد الاستبدال أولاً',
    'This subscriber became active meanwhile. Confirm the replacement first',
  ],
  err_internal_error: ['خطأ داخلي في الخادم', 'Internal server error'],
  err_unreachable: ['لا يوجد اتصال بالخادم — تحقق من الشبكة', 'The server could not be reached — check the network'],
})

/**
 * Taken from the second parameter of `consoleText`, so it accepts exactly the keys that function
 * accepts and there is no second list to keep in step.
 */
export type ConsoleKey = Parameters<typeof consoleText>[1]

/** The console's texts in the language of the page. */
export function useConsoleText(): (key: ConsoleKey) => string {
  // The language is read through a hook, so `useConsoleText` has to be called at the top level of
  // a component or of another hook, not inside a handler. What it returns can be called anywhere,
  // for instance in a loop or a callback.
  const { lang } = useLanguage()
  // The function closes over `lang`: on an English page `text('plan')` gives 'Plan', on an Arabic
  // one 'الباقة'. A new function is made on each call of the hook, so a memo or an effect should
  // depend on the language and not on this function, or it would run again at each render.
  return key => consoleText(lang, key)
}
