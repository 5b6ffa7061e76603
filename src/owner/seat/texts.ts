/*
 * Holds the texts of the sign-in and seat screens, Arabic first in each pair, and turns a server's
 * refusal into a sentence. `seatText` is asked by key; some of its keys (`claimed`,
 * `already_owner`, `enrolled`, `already_enrolled`) are looked up by the status that a database
 * function returned, so they must match the server's words. The refusals have a table of their
 * own, reached only through `seatRefusal`, which has an answer for unknown codes too.
 */
import type { Lang } from '../../foundation/text/language'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** Signing in to the console, and who may hold its seats. */
export const seatText = moduleTexts({
  login_title: ['مرحباً بك مجدداً', 'Welcome Back'],
  login_sub: ['سجّل الدخول إلى لوحة مالك المنصة', 'Sign in to the platform owner console'],
  not_owner_title: ['هذا الحساب ليس حساب مالك المنصة', "This account is not the platform owner's"],
  not_owner_body: [
    'لوحة المالك مخصّصة لمالك المنصة فقط. سجّل الخروج وادخل بحساب المالك.',
    'The owner console is for the platform owner only. Sign out and sign in with the owner account.',
  ],

  claim_title: ['تفعيل حساب مالك المنصة', 'Activate platform-owner account'],
  claim_body: [
    'لا يوجد مالك للمنصة بعد، وهذا الحساب هو البريد المعتمد للمالك الأساسي. اضغط للتفعيل مرة واحدة؛ يتحقق الخادم من هويتك وليس من هذه الشاشة.',
    'No platform owner exists yet and this account is the approved primary-owner e-mail. Click once to activate; the server verifies your identity, not this screen.',
  ],
  claim_btn: ['تفعيل كمالك أساسي', 'Activate as primary owner'],
  claimed: ['تم تفعيل حساب مالك المنصة', 'Platform-owner account activated'],
  already_owner: ['هذا الحساب مالك للمنصة بالفعل', 'This account is already a platform owner'],

  rec_title: ['مالك الاسترداد (حساب احتياطي)', 'Recovery owner (backup account)'],
  rec_body: [
    'أضف الحساب الاحتياطي كمالك ثانٍ. يجب أن يكون مستخدماً مؤكَّداً في Supabase Auth أولاً؛ لا يُمنح الوصول بمجرد كتابة بريده.',
    'Enroll the backup account as a second owner. It must first exist as a confirmed user in Supabase Auth; typing its e-mail alone grants nothing.',
  ],
  rec_btn: ['تسجيل مالك الاسترداد', 'Enroll recovery owner'],
  enrolled: ['تم تسجيل مالك الاسترداد', 'Recovery owner enrolled'],
  already_enrolled: ['مالك الاسترداد مسجّل بالفعل', 'Recovery owner is already enrolled'],
  rec_unapproved: [
    'لم يُعتمد عنوان لحساب ثانٍ بعد. يعتمده من يدير الخادم؛ والطريقة في README تحت «The operator».',
    'No address was approved for a second account yet. Whoever runs the server approves one; “The operator” in the README says how.',
  ],
  rec_missing: [
    'حساب الاسترداد غير موجود بعد في Supabase Auth — أنشئه/ادعُه من لوحة Supabase ثم أكّد بريده.',
    'The recovery account does not exist in Supabase Auth yet — invite/create it in the Supabase dashboard and confirm its e-mail.',
  ],
})

/**
 * The keys are the codes the server sends as its error message, so they must stay spelled as it
 * sends them. `unknown` is the fallback and has to remain: `seatRefusal` uses it for whatever else
 * comes, such as a network failure.
 */
const refusalText = moduleTexts({
  not_authenticated: ['انتهت الجلسة. سجّل الدخول من جديد.', 'Session expired. Sign in again.'],
  recovery_user_not_confirmed: [
    'بريد حساب الاسترداد غير مؤكَّد بعد في Supabase Auth.',
    'The recovery account e-mail is not confirmed in Supabase Auth yet.',
  ],
  email_not_confirmed: ['بريد هذا الحساب غير مؤكَّد.', 'This account e-mail is not confirmed.'],
  account_unavailable: ['هذا الحساب غير متاح.', 'This account is unavailable.'],
  not_approved_primary: [
    'هذا الحساب ليس البريد المعتمد للمالك الأساسي.',
    'This account is not the approved primary-owner e-mail.',
  ],
  owner_already_exists: [
    'للمنصة مالك بالفعل. لا يمكن الاستحواذ مرة أخرى.',
    'A platform owner already exists. Claiming again is not possible.',
  ],
  not_authorized: [
    'غير مصرّح: هذه العملية للمالك الأساسي المعتمد فقط.',
    'Not authorized: only the approved primary owner may do this.',
  ],
  recovery_not_configured: [
    'حساب الاسترداد غير مهيأ في الخادم.',
    'The recovery account is not configured on the server.',
  ],
  recovery_user_not_found: [
    'حساب الاسترداد غير موجود في Supabase Auth بعد.',
    'The recovery account does not exist in Supabase Auth yet.',
  ],
  unknown: ['تعذّرت العملية. حاول لاحقاً.', 'Operation failed. Try again later.'],
})

/** Why the server gave no seat. */
export function seatRefusal(lang: Lang, { message }: { message: string }): string {
  // A type guard: after it TypeScript accepts the message as a key of the table. `Object.hasOwn`
  // looks at the table's own keys only, so a message like "toString" doesn't pass for a code
  // through the prototype.
  const known = (code: string): code is Parameters<typeof refusalText>[1] => Object.hasOwn(refusalText.table, code)
  // The whole message has to equal a code. 'owner_already_exists' gives its own sentence, while
  // 'owner_already_exists: 1' or "Failed to fetch" gives "Operation failed. Try again later."
  return refusalText(lang, known(message) ? message : 'unknown')
}
