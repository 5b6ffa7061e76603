/*
 * Holds the wording of lead conversion and of the lead reports, each key with its Arabic text
 * first and the English second. The result, leadText, is then also passed to the shared save
 * messages for one of its keys.
 */
import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Both texts of a pair use the same placeholders, so a name changed in one has to change in the
 * other. In leads_due the forms for a number are split by bars, five in Arabic and two in English,
 * and # is where the number goes; the Arabic forms for one and two do without it, as the words say
 * it.
 */
export const leadText = moduleTexts({
  converted: [
    'تم إنشاء العميل «{name}» وإقفال العميل المحتمل كمكسوب.',
    'Customer "{name}" created and the lead marked as won.',
  ],
  customer_exists: [
    'يوجد عميل بنفس الاسم أو الجوال: «{name}». لن يُنشأ عميل مكرر؛ اربط العميل المحتمل به يدوياً.',
    'A customer with the same name or phone exists: "{name}". No duplicate was created.',
  ],
  link: ['ربط بهذا العميل', 'Link to this customer'],
  linked: ['رُبط العميل المحتمل بالعميل «{name}» وأُقفل كمكسوب.', 'Lead linked to customer "{name}" and marked as won.'],
  not_converted: ['تعذّر إنشاء العميل.', 'Could not create the customer.'],
  already_closed: ['أُقفل هذا السجل من قبل', 'This was already closed'],

  open_leads: ['فرص مفتوحة', 'Open leads'],
  weighted: ['توقع مرجّح', 'Weighted forecast'],
  win_rate: ['نسبة الكسب', 'Win rate'],
  late_follow_ups: ['متابعات متأخرة', 'Overdue follow-ups'],
  leads_due: [
    '{n:عميل محتمل حان موعده|عميلان محتملان حان موعدهما|# عملاء محتملين حان موعدهم|# عميلًا محتملًا حان موعدهم|# عميل محتمل حان موعدهم}، بحسب «المتابعة القادمة» لديهم.',
    '{n:# lead is|# leads are} due too, by their own “Next follow-up”.',
  ],

  needs_file: ['هذه التقارير تحتاج تنفيذ ملف {file} في Supabase.', 'These reports need {file} to be run in Supabase.'],
  forecast: ['توقعات المبيعات', 'Sales forecast'],
  pipeline: ['قيمة الفرص المفتوحة', 'Open pipeline'],
  stage_weighted: ['مرجّحة بالمرحلة', 'Stage-weighted'],
  won_value: ['قيمة المكسوب', 'Won value'],
  no_follow_up: ['فرص بلا متابعة', 'Leads with no follow-up'],
  weights: ['الأوزان: ', 'Weights: '],
  funnel: ['قمع المبيعات', 'Sales funnel'],
  win_rate_line: ['نسبة الكسب (المكسوب ÷ المقفل): ', 'Win rate (won ÷ closed): '],
  sources: ['أداء مصادر العملاء', 'Source performance'],
  losses: ['أسباب الخسارة', 'Why we lose'],
  no_losses: ['لا توجد خسائر مسجّلة.', 'No lost deals recorded.'],
  owners: ['أداء المسؤولين', 'By owner'],
  no_data: ['لا توجد بيانات.', 'No data.'],
})

// Runs on import, once leadText exists. The key is given as text, so renaming it above means
// renaming it here.
addRefusals(leadText, 'already_closed')
