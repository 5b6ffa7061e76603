import { addRefusals } from '../foundation/forms/saveMessages'
import { moduleTexts } from '../foundation/text/moduleTexts'

/** What only the item register and the lots say: Arabic, English. */
export const inventoryText = moduleTexts({
  add_unit: ['إضافة وحدة جديدة', 'Add new unit'],
  cost_of_unit: ['تكلفة الوحدة الجديدة: {unit}', 'What one of the new unit costs: {unit}'],
  same_name: [
    'الصنف {code} مسجّل بهذا الاسم. ما يوجد منه في مستودع آخر يضيفه جرد ذلك المستودع، لا صنف جديد.',
    'Item {code} has this name already. A stocktake adds what lies of it in another warehouse, not a new item.',
  ],
  margin_profit: ['هامش الربح', 'Profit margin'],
  margin_loss: ['تنبيه: سعر البيع أقل من التكلفة — خسارة', 'Warning: sale price is below cost — loss'],
  barcode: ['الباركود', 'Barcode'],
  barcode_taken: ['هذا الباركود مستخدم لصنف آخر', 'Barcode already used'],
  tracking: ['نوع التتبّع', 'Tracking'],
  tracking_none: ['بدون', 'None'],
  tracking_lot: ['دفعات وصلاحية', 'Lots & expiry'],
  tracking_serial: ['أرقام تسلسلية', 'Serial numbers'],
  shelf_life: ['مدة الصلاحية (يوم)', 'Shelf life (days)'],
  stock_not_updated: ['لم يُحدّث المخزون', 'The stock was not updated'],
  first_item: [
    'سجّل ما تشتريه وتبيعه لتختاره في الفواتير ويُتابَع مخزونه.',
    'Record what you buy and sell: invoices then offer it, and its stock is kept.',
  ],
  stickers: ['ملصقات الباركود', 'Barcode stickers'],
  print_sticker: ['طباعة ملصق باركود', 'Print barcode sticker'],
  col_unit: ['الوحدة', 'Unit'],
  sale_value: ['قيمة البيع', 'Sale value'],
  lots_active: ['دفعات نشطة', 'Active lots'],
  lots_expired: ['منتهية الصلاحية', 'Expired'],
  lots_critical: ['تنتهي خلال 30 يومًا', 'Expiring in 30 days'],
  lots_warning: ['خلال 90 يومًا', 'Within 90 days'],
  lots_still_in_stock: [
    'ما انتهت صلاحيته يبقى في المخزون حتى يخرجه جرد أو مرتجع مشتريات.',
    'Expired goods stay in stock until a stocktake or a purchase return takes them out.',
  ],
  lots_unassigned: ['أصناف بدفعات ناقصة التوزيع: {items}', 'Items with unassigned stock: {items}'],
  lots_surplus: ['أصناف في دفعاتها أكثر من المخزون: {items}', 'Items with more in lots than in stock: {items}'],
  unit_sold: ['بيعت الوحدة {value}؛ تُسجَّل مرتجعة أولاً', 'Unit {value} was sold. Record it as returned first'],
  units_total: ['إجمالي الوحدات', 'Total units'],
  units_in_stock: ['في المخزون', 'In stock'],
  units_sold: ['مباعة', 'Sold'],
  units_defective: ['تالفة', 'Defective'],
  units_unassigned: ['أصناف وحداتها المسجّلة أقل من المخزون: {items}', 'Items with fewer units than in stock: {items}'],
  units_surplus: ['أصناف وحداتها المسجّلة أكثر من المخزون: {items}', 'Items with more units than in stock: {items}'],
})

addRefusals(inventoryText, 'unit_sold')
