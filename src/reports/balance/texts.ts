/*
 * Holds the wording of the balance reports as pairs, Arabic first and English second, and hands it
 * out through one lookup that takes a language and a key. The trial balance on paper draws its
 * title, subtitle, figure labels and closing note from here. Some texts carry a {to} placeholder,
 * which the lookup leaves in place: the caller has to fill it with a date before showing the text.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Both halves of a pair have to carry the same placeholders, since the caller fills whichever
 * language it got with the same values. `as_of` and `journal_note` need {to}; their counterparts
 * `sides` and `journal_note_open` have none and serve where no end date is given. Keys are checked
 * by type where they are used, so renaming one here breaks its callers at compile time. `balanced`
 * and `unbalanced` form a pair too: the report prints exactly one of them.
 */
export const balanceText = moduleTexts({
  from_journal: ['من دفتر القيود (الميزان الفعلي)', 'From the journal (actual ledger)'],
  derived: ['مشتق من العمليات (مبسّط)', 'Derived from operations (simplified)'],
  source: ['مصدر الأرصدة', 'Source of the balances'],
  journal_note: [
    'أرصدة الحسابات من دفتر القيد المزدوج حتى {to}. الدفتر متوازن بطبيعته، لذلك لا يوجد حساب موازن.',
    'Account balances from the double-entry journal up to {to}. The journal balances by construction, so there is no balancing plug.',
  ],
  journal_note_open: [
    'أرصدة الحسابات من دفتر القيد المزدوج كله. الدفتر متوازن بطبيعته، لذلك لا يوجد حساب موازن.',
    'Account balances from the whole double-entry journal. The journal balances by construction, so there is no balancing plug.',
  ],
  statements_from_journal: [
    'من دفتر القيد المزدوج: قائمة الدخل للفترة دون قيود الإقفال، والمركز المالي كما هو في نهايتها. وتُحسب المشتريات كلها تكلفةً إلى أن تُرحَّل تسوية قيمة المخزون من «السجل المالي».',
    'From the double-entry journal: the income statement of the period without closing entries, and the balance sheet as it stands at its end. All purchases count as cost until the stock value adjustment is posted in the financial ledger.',
  ],
  open_profit: ['أرباح لم تُقفل بعد', 'Profit not closed yet'],
  vat_refund: ['ضريبة تستردها الشركة', 'VAT to be refunded'],
  what_counts: [
    'محسوبة من المستندات بدون الضريبة. تُخصم مشتريات الفترة كاملة مع شحنها، ورواتبها كاملة، والمخزون بقيمته الآن، ولا تشمل الالتزامات ما هو مستحق للموردين.',
    'Worked out from the documents, without VAT. All purchases of the period with their freight, and all its payroll, are deducted, stock is valued as it is now, and what is owed to suppliers isn’t among the liabilities.',
  ],

  // The trial balance on paper
  trial_balance: ['ميزان المراجعة', 'Trial balance'],
  as_of: ['أرصدة الحسابات من دفتر القيد حتى {to}', 'Account balances from the journal up to {to}'],
  sides: ['أرصدة الحسابات مدين / دائن', 'Account balances, debit / credit'],
  total_debit: ['إجمالي المدين', 'Total debit'],
  total_credit: ['إجمالي الدائن', 'Total credit'],
  difference: ['الفرق', 'Difference'],
  balanced: ['الميزان متوازن.', 'The trial balance is balanced.'],
  unbalanced: [
    'تنبيه: الميزان غير متوازن — راجع القيود.',
    'Warning: the trial balance does not balance — review the entries.',
  ],

  // The statements on paper
  statements: ['القوائم المالية', 'Financial statements'],
  statements_sub: ['قائمة الدخل والمركز المالي', 'Income statement and balance sheet'],
  revenue: ['الإيرادات', 'Revenue'],
  gross_profit: ['مجمل الربح', 'Gross profit'],
  net_profit: ['صافي الربح', 'Net profit'],
  total_assets: ['إجمالي الأصول', 'Total assets'],
  item: ['البند', 'Item'],
  amount: ['المبلغ', 'Amount'],
  income: ['قائمة الدخل', 'Income statement'],
  assets: ['المركز المالي (الأصول)', 'Balance sheet — assets'],
  liabilities: ['الخصوم وحقوق الملكية', 'Liabilities & equity'],
})
