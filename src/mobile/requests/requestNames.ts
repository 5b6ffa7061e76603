/** What employees can ask for, as phones call it. The phones' function tells supervisors by these, too. */
export const REQUEST_NAMES = {
  leave: 'إجازة',
  advance: 'سلفة',
  iqama_card: 'بطاقة إقامة',
  resignation: 'استقالة',
  inquiry: 'استفسار',
  stationery: 'قرطاسية',
  pantry: 'ضيافة',
  cleaning: 'نظافة',
  maintenance: 'صيانة',
  vehicle: 'مركبة',
  material_request: 'طلب مواد',
  purchase_request: 'طلب شراء',
} as const
