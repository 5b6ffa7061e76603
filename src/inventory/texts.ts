import type { Lang } from '../foundation/text/language'

/** What only the item register and the lots say: Arabic, English. */
const INVENTORY_TEXTS = {
  add_unit: ['إضافة وحدة جديدة', 'Add new unit'],
  margin_profit: ['هامش الربح', 'Profit margin'],
  margin_loss: ['تنبيه: سعر البيع أقل من التكلفة — خسارة', 'Warning: sale price is below cost — loss'],
  barcode: ['الباركود', 'Barcode'],
  barcode_taken: ['هذا الباركود مستخدم لصنف آخر', 'Barcode already used'],
  tracking: ['نوع التتبّع', 'Tracking'],
  tracking_none: ['بدون', 'None'],
  tracking_lot: ['دفعات وصلاحية', 'Lots & expiry'],
  tracking_serial: ['أرقام تسلسلية', 'Serial numbers'],
  shelf_life: ['مدة الصلاحية (يوم)', 'Shelf life (days)'],
  stickers: ['ملصقات الباركود', 'Barcode stickers'],
  print_sticker: ['طباعة ملصق باركود', 'Print barcode sticker'],
  col_unit: ['الوحدة', 'Unit'],
  sale_value: ['قيمة البيع', 'Sale value'],
} as const

type InventoryTextKey = keyof typeof INVENTORY_TEXTS

export const inventoryText = (lang: Lang, key: InventoryTextKey): string => INVENTORY_TEXTS[key][lang === 'en' ? 1 : 0]
