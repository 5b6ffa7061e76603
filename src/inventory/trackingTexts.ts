import type { SerialUnit } from '../foundation/backend/schema'
import type { StatusTable } from '../foundation/records/statuses'
import type { Bilingual } from '../foundation/text/language'
import type { ExpiryStatus, LotFault } from './lots'
import type { SerialFault } from './serialUnits'

export const TRACKING_ERROR_TEXT: Record<LotFault | SerialFault, Bilingual> = {
  item: { ar: 'اختر الصنف', en: 'Choose the item' },
  lot_no: { ar: 'أدخل رقم الدفعة', en: 'Enter the lot number' },
  qty: { ar: 'الكمية غير صحيحة', en: 'Invalid quantity' },
  expiry_before_receipt: { ar: 'تاريخ الصلاحية قبل تاريخ الاستلام', en: 'Expiry is before the receipt date' },
  duplicate: { ar: 'مسجّل مسبقًا لنفس الصنف', en: 'Already recorded for this item' },
  serial_no: { ar: 'أدخل الرقم التسلسلي', en: 'Enter the serial number' },
}

export const LOT_STATUS_LABELS: StatusTable<ExpiryStatus | 'empty'> = {
  expired: { ar: 'منتهية', en: 'Expired', tone: 'risk' },
  critical: { ar: 'تنتهي قريباً', en: 'Expiring soon', tone: 'warn' },
  warning: { ar: 'تنبيه', en: 'Watch', tone: 'warn' },
  ok: { ar: 'سليمة', en: 'OK', tone: 'good' },
  none: { ar: 'بلا تاريخ', en: 'No expiry', tone: 'none' },
  empty: { ar: 'نفدت', en: 'Used up', tone: 'none' },
}

export const SERIAL_STATUS_LABELS: StatusTable<SerialUnit['status']> = {
  in_stock: { ar: 'في المخزون', en: 'In stock', tone: 'good' },
  // Its warranty goes by the sale.
  sold: { ar: 'مباع', en: 'Sold', tone: 'info', next: ['returned'] },
  returned: { ar: 'مرتجع', en: 'Returned', tone: 'warn' },
  defective: { ar: 'تالف', en: 'Defective', tone: 'risk' },
}
