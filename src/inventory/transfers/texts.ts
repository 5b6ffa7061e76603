import type { StockTransfer } from '../../foundation/backend/schema'
import { CANCELLED_F } from '../../foundation/records/cancelled'
import type { StatusTable } from '../../foundation/records/statuses'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What only transfers between warehouses say. */
export const transferText = moduleTexts({
  item: ['اختر صنفًا من القائمة', 'Choose an item from the list'],
  came_short: [
    'وصل ناقصاً أو تالفاً؟ أكّد الاستلام ثم اجرد الصنف.',
    'Less arrived, or damaged? Confirm it, then count it in a stocktake.',
  ],
  who_confirms: [
    'يؤكد الاستلام في «المناقلات» من يعمل عليها للفرع المستلم أو لكل الفروع.',
    'Whoever has “Transfers” for the receiving branch, or for all branches, confirms the receipt.',
  ],
  show: ['عرض المناقلات', 'Show them'],
  came_unbooked: [
    'إن كان هنا أكثر، فقد وصل بلا مناقلة: سجّلها أولًا، أو اجرد الصنف هنا.',
    'If more lies here, it came without a transfer: enter that first, or count the item here.',
  ],
  warehouse: ['اختر المستودع المصدر والمستودع المستلم', 'Choose both warehouses'],
})

export const TRANSFER_STATUSES: StatusTable<NonNullable<StockTransfer['status']>> = {
  in_transit: { ar: 'في الطريق', en: 'In transit', tone: 'warn', next: ['received', 'cancelled'] },
  received: { ar: 'مستلمة', en: 'Received', tone: 'good', next: [] },
  cancelled: { ...CANCELLED_F, next: [] },
}
