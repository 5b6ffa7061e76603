import { moduleTexts } from '../../foundation/text/moduleTexts'

export const purchaseReturnText = moduleTexts({
  drafts: ['مسودات', 'Drafts'],
  completed_ones: ['منفّذة', 'Completed'],
  returned_value: ['قيمة المرتجع المنفّذ', 'Returned value'],
  // The journal keeps itself, so nothing is left to be posted by hand.
  done: [
    'تم الإرجاع وخصم الكميات من المخزون، وخُفِّضت ذمة المورد بقيمة المرتجع.',
    'Return completed: stock reduced, and what you owe the supplier lowered by the value of the return.',
  ],
  done_unbilled: [
    'تم الإرجاع وخصم الكميات من المخزون. لم تُسجَّل فاتورة لهذه البضاعة بعد، فلم تتغيّر ذمة المورد. إن وصلت بعد ذلك فألغِ هذا المرتجع.',
    'Return completed: stock reduced. These goods weren’t billed yet, so what you owe the supplier stays as it is. If they come after all, take this return back.',
  ],
  taken_back: [
    'أُلغي المرتجع: عادت البضاعة إلى مستودعها، وعادت ذمة المورد كما كانت.',
    'Return taken back: the goods are in their warehouse again, and you owe the supplier what you did before.',
  ],
  note: ['إشعار إرجاع بضاعة إلى مورد', 'Purchase return note'],
  number: ['الرقم', 'No.'],
  supplier: ['المورد', 'Supplier'],
  ref: ['مرجع الشراء', 'Purchase ref.'],
  date: ['التاريخ', 'Date'],
  reason: ['السبب', 'Reason'],
  vat: ['ضريبة القيمة المضافة', 'VAT'],
  item: ['الصنف', 'Item'],
  qty: ['الكمية', 'Qty'],
  cost: ['التكلفة', 'Cost'],
  total: ['الإجمالي', 'Total'],
  owed: ['المستحق على المورد', 'Owed by the supplier'],
  storekeeper: ['أمين المستودع', 'Storekeeper'],
  accountant: ['المحاسب', 'Accountant'],
})
