import { moduleTexts } from '../../foundation/text/moduleTexts'

export const materialText = moduleTexts({
  item_missing: ['الصنف غير موجود في المخزون:', 'Item not found in inventory:'],
  material: ['المادة', 'Material'],
  qty: ['الكمية', 'Quantity'],
  value: ['القيمة', 'Value'],
  required: ['المطلوب', 'Required'],
  available: ['المتاح', 'Available'],
  missing: ['الناقص', 'Missing'],
})
