import { addRefusals } from '../foundation/forms/saveMessages'
import { moduleTexts } from '../foundation/text/moduleTexts'

export const marketingText = moduleTexts({
  not_ready: [
    'التسويق غير مفعّل بعد. شغّل {f} في Supabase ثم أعد التحميل.',
    'Marketing is not enabled yet. Run {f} in Supabase, then reload.',
  ],

  // Figures of campaigns.
  active: ['حملات نشطة', 'Active campaigns'],
  spent: ['المنصرف', 'Spent'],
  total_spend: ['إجمالي الإنفاق', 'Total spend'],
  leads: ['العملاء المحتملون', 'Leads'],
  won: ['مكسوب', 'Won'],
  cpl: ['تكلفة العميل المحتمل', 'Cost per lead'],
  cac: ['تكلفة العميل المكسوب', 'Cost per won customer'],
  roi: ['العائد على الإنفاق', 'Return on spend'],
  unattributed: ['عملاء محتملون بلا حملة', 'Leads without a campaign'],
  roi_note: [
    'العائد = (قيمة العملاء المكسوبين − الإنفاق) ÷ الإنفاق، ويظهر بعد تسجيل إنفاق. القيمة تقدير من سجل العميل المحتمل، وليست فواتير.',
    'Return = (won lead value − spend) ÷ spend. Shown only once spend is recorded. Won value is the estimate on the CRM lead, not invoices.',
  ],
  over_budget: ['تجاوزت الميزانية', 'Over budget'],
  overspending: ['الصرف أسرع من المخطط', 'Spending faster than planned'],
  no_leads: ['انتهت بإنفاق دون عملاء محتملين', 'Finished with spend and no leads'],
  channels: ['مقارنة القنوات', 'Channel comparison'],
  channel: ['القناة', 'Channel'],

  // One campaign.
  requested: ['المطلوب', 'Requested'],
  approved_budget: ['الميزانية المعتمدة', 'Approved budget'],
  used: ['المستخدم', 'Used'],
  moved: ['تغيّرت حالة الحملة', 'Campaign status changed'],
  confirm: ['تأكيد', 'Confirm'],
  cancel_reason: ['سبب الإلغاء', 'Cancellation reason'],
  approve_note: [
    'الاعتماد للمالك أو المدير فقط. يُحفظ المعتمِد والوقت في سجل النشاط.',
    'Only the owner or an admin can approve. The approver and time are kept in the activity log.',
  ],
  spend: ['الإنفاق', 'Spend'],
  no_spend: ['لا يوجد إنفاق بعد.', 'Nothing spent yet.'],
  amount: ['المبلغ', 'Amount'],
  description: ['الوصف', 'Description'],
  add: ['إضافة', 'Add'],
  split: ['توزيع القنوات', 'Channel allocation'],
  planned: ['المخطط', 'Planned'],
  split_over: [
    'مجموع توزيع القنوات أكبر من ميزانية الحملة.',
    'Channel allocations add up to more than the campaign budget.',
  ],
  tasks: ['المهام', 'Tasks'],
  task: ['المهمة', 'Task'],
  assignee: ['المسؤول', 'Assignee'],
  due: ['الاستحقاق', 'Due'],
  done: ['تم', 'Done'],
  reopen: ['إعادة فتح', 'Reopen'],
  linked: ['العملاء المحتملون المرتبطون', 'Linked leads'],
  link_lead: ['ربط عميل محتمل', 'Link a lead'],
  unlink: ['فك الربط', 'Unlink'],
  log: ['سجل النشاط', 'Activity log'],
  ev_created: ['أُنشئت', 'Created'],
  ev_status: ['تغيّرت الحالة', 'Status changed'],
  ev_approved: ['اعتُمدت', 'Approved'],
  ev_returned: ['أُعيدت للمراجعة', 'Returned for review'],
  ev_budget_revised: ['عُدّلت الميزانية المعتمدة', 'Approved budget revised'],
  no_log: ['لا يوجد نشاط مسجّل بعد.', 'No activity recorded yet.'],

  // Money that marketing asks for.
  request_send: ['إرسال طلب صرف للحسابات', 'Send spend request to accounting'],
  direct: ['صرف مباشر', 'Direct payment'],
  custody: ['عهدة مالية', 'Cash custody'],
  custodian: ['مستلم العهدة', 'Custodian'],
  funding: ['طريقة الصرف', 'Funding'],
  review_note: ['ملاحظة الحسابات', 'Accounting note'],
  resubmit: ['إعادة الإرسال', 'Resubmit'],
  settled: ['المسوّى', 'Settled'],
  awaiting: ['بانتظار الحسابات', 'With accounting'],
  remaining: ['المتبقي', 'Remaining'],
  settle: ['تسوية بفاتورة', 'Settle with receipt'],
  receipt: ['رقم الفاتورة أو الإيصال', 'Invoice/receipt no.'],
  to_accounting: ['إرسال للحسابات', 'Send to accounting'],

  // Accounting's side.
  awaiting_approval: ['طلبات مصروف التسويق بانتظار الاعتماد', 'Marketing spend awaiting approval'],
  no_requests: ['لا توجد طلبات.', 'No requests.'],
  approve_direct: ['اعتماد وترحيل', 'Approve & post'],
  approve_custody: ['اعتماد وصرف العهدة', 'Approve & issue custody'],
  return: ['إرجاع للتسويق', 'Return to marketing'],
  note: ['ملاحظة (إلزامية عند الإرجاع)', 'Note (required when returning)'],
  decide: ['اتخاذ القرار', 'Decide'],
  approved_done: ['اعتُمد وتم الترحيل المحاسبي.', 'Approved and posted.'],
  returned_done: ['أُعيد للتسويق.', 'Returned to marketing.'],
  asked_by: ['طلبه', 'Asked by'],
  open_custodies: ['عُهد التسويق المفتوحة', 'Open marketing custodies'],
  no_custodies: ['لا توجد عهد.', 'None.'],
  custody_hint: [
    'تُعتمد فواتير التصفية من شاشة العُهد النقدية، ويُرجع المتبقي نقدًا من نفس الشاشة.',
    'Approve settlement receipts and record cash returns from the Petty cash screen.',
  ],
  campaign: ['الحملة', 'Campaign'],
  date: ['التاريخ', 'Date'],

  // Why the server refuses.
  'marketing:transition_not_allowed': [
    'هذا الانتقال غير مسموح من الحالة الحالية',
    'That move is not allowed from the current status',
  ],
  'marketing:budget_required': [
    'حدد ميزانية أكبر من صفر قبل مراجعة الميزانية',
    'Set a budget above zero before budget review',
  ],
  'marketing:dates_required': ['حدد تاريخ البداية والنهاية أولًا', 'Set the start and end dates first'],
  'marketing:approved_budget_required': ['أدخل الميزانية المعتمدة', 'Enter the approved budget'],
  'marketing:cancel_reason_required': ['اكتب سبب الإلغاء', 'Write the cancellation reason'],
  'marketing:approval_not_permitted': ['الاعتماد للمالك أو المدير فقط', 'Only the owner or an admin can approve'],
  'marketing:new_campaign_must_be_draft': ['الحملة الجديدة تبدأ كمسودة', 'A new campaign starts as a draft'],
  'marketing:campaign_locked': [
    'الحملة قيد المراجعة أو بعدها. أعدها إلى التخطيط لتعديلها.',
    'The campaign has gone to review. Move it back to planning to edit it.',
  ],
  'marketing:campaign_archived': ['الحملة مؤرشفة ولا تقبل إنفاقًا', 'The campaign is archived and takes no more spend'],
  'marketing:unknown_record': ['السجل المختار لم يعد موجودًا', 'The chosen record no longer exists'],
  'marketing:plan_locked': [
    'الخطة المعتمدة مقفلة. أعدها إلى مسودة لتعديلها (يزيد رقم النسخة).',
    'An approved plan is locked. Reopen it as a draft to edit it (the version number goes up).',
  ],
  'mkt_decide:forbidden': ['لا تملك صلاحية الحسابات.', 'Accounting permission required.'],
  'mkt_decide:own_request': ['لا يمكنك اعتماد طلبك بنفسك.', 'You can’t approve money that you asked for yourself.'],
  'mkt_decide:not_pending': ['الطلب قُرّر مسبقًا.', 'Already decided.'],
  'mkt_decide:note_required': ['اكتب ملاحظة للتسويق.', 'Write a note for marketing.'],
  'mkt_decide:custodian_required': ['اكتب اسم المستلم للعهدة.', 'Enter the custodian.'],
  'mkt_decide:posting_failed': ['تعذّر الترحيل المحاسبي؛ لم يُعتمد شيء.', 'Posting failed; nothing was approved.'],
  'mkt_settle:receipt_required': ['رقم الفاتورة/الإيصال مطلوب.', 'Receipt/invoice reference required.'],
  'mkt_settle:exceeds_custody': ['المبلغ يتجاوز العهدة.', 'Exceeds the custody.'],
  'mkt_settle:bad_amount': ['مبلغ غير صالح.', 'Invalid amount.'],
  'mkt_request:approved_locked': ['الطلب معتمد ولا يعدّل.', 'Approved requests are locked.'],
})

type Text = Parameters<typeof marketingText>[1]
const isRefusal = (key: string): key is Text => key.includes(':')
addRefusals(marketingText, ...Object.keys(marketingText.table).filter(isRefusal))
