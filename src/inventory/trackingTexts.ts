import type { SerialUnit } from '../foundation/backend/schema'
import type { Bilingual } from '../foundation/text/language'
import type { ExpiryStatus, LotFault } from './lots'
import type { SerialFault, WarrantyStatus } from './serialUnits'

export const TRACKING_ERROR_TEXT: Record<LotFault | SerialFault, Bilingual> = {
  item: { ar: 'اختر الصنف', en: 'Choose the item' },
  lot_no: { ar: 'أدخل رقم الدفعة', en: 'Enter the lot number' },
  qty: { ar: 'الكمية غير صحيحة', en: 'Invalid quantity' },
  expiry_before_receipt: { ar: 'تاريخ الصلاحية قبل تاريخ الاستلام', en: 'Expiry is before the receipt date' },
  duplicate: { ar: 'مسجّل مسبقًا لنفس الصنف', en: 'Already recorded for this item' },
  serial_no: { ar: 'أدخل الرقم التسلسلي', en: 'Enter the serial number' },
}

export const LOT_STATUS_LABELS: Record<ExpiryStatus, Bilingual> = {
  expired: { ar: 'منتهية', en: 'Expired' },
  critical: { ar: 'تنتهي قريباً', en: 'Expiring soon' },
  warning: { ar: 'تنبيه', en: 'Watch' },
  ok: { ar: 'سليمة', en: 'OK' },
  none: { ar: 'بلا تاريخ', en: 'No expiry' },
}

export const SERIAL_STATUS_LABELS: Record<SerialUnit['status'], Bilingual> = {
  in_stock: { ar: 'في المخزون', en: 'In stock' },
  sold: { ar: 'مباع', en: 'Sold' },
  returned: { ar: 'مرتجع', en: 'Returned' },
  defective: { ar: 'تالف', en: 'Defective' },
}

export const WARRANTY_LABELS: Record<Exclude<WarrantyStatus, 'na'>, Bilingual> = {
  active: { ar: 'سارية', en: 'Active' },
  ending: { ar: 'تنتهي قريبًا', en: 'Ending soon' },
  expired: { ar: 'منتهية', en: 'Expired' },
}
