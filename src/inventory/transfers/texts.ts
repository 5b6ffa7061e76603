import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What only transfers between warehouses say. */
export const transferText = moduleTexts({
  item: ['اختر صنفًا من القائمة', 'Choose an item from the list'],
  show: ['عرض المناقلات', 'Show them'],
  warehouse: ['اختر المستودع المصدر والمستودع المستلم', 'Choose both warehouses'],
})
