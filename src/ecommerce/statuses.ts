import type {
  EcomOrder,
  EcomOrderFin,
  EcomPriceRequest,
  EcomStore,
  EcomSyncLogEntry,
} from '../foundation/backend/schema'
import { CANCELLED } from '../foundation/records/cancelled'
import { type StatusTable, statusesIn } from '../foundation/records/statuses'
import type { Lang } from '../foundation/text/language'
import type { EcomAccountStatus } from './jsonColumns'

type Names<Key extends string> = Record<Key, Record<Lang, string>>

/** Whether somebody has decided on an order. */
export const ORDER_STATUS_TONES: StatusTable<EcomOrder['status']> = {
  received: { ar: 'وارد', en: 'Received', tone: 'info' },
  needs_review: { ar: 'يحتاج مراجعة', en: 'Needs review', tone: 'warn' },
  accepted: { ar: 'مقبول', en: 'Accepted', tone: 'good', next: [] },
  rejected: { ar: 'مرفوض', en: 'Rejected', tone: 'risk', next: [] },
}

/** Where an accepted order is on its way. Only the steps that somebody takes are moves. */
export const FULFILMENT_NEXT_STEPS: StatusTable<EcomOrderFin['fulfil_status']> = {
  new: { ar: 'جديد', en: 'New', tone: 'none', next: ['packed', 'shipped', 'delivered', 'cancelled'] },
  packed: { ar: 'مجهّز', en: 'Packed', tone: 'none', next: ['shipped', 'delivered', 'cancelled'] },
  shipped: { ar: 'تم الشحن', en: 'Shipped', tone: 'info', next: ['delivered', 'cancelled'] },
  delivered: { ar: 'تم التسليم', en: 'Delivered', tone: 'good', next: [] },
  cancelled: { ...CANCELLED, next: [] },
  returned: { ar: 'مرتجع', en: 'Returned', tone: 'off', next: [] },
}

export const PAY_STATUSES: StatusTable<EcomOrderFin['pay_status']> = {
  unpaid: { ar: 'غير مدفوع', en: 'Unpaid', tone: 'warn' },
  authorized: { ar: 'مفوّض', en: 'Authorized', tone: 'info' },
  paid: { ar: 'مدفوع', en: 'Paid', tone: 'good' },
  partially_paid: { ar: 'مدفوع جزئيًا', en: 'Part paid', tone: 'info' },
  failed: { ar: 'فشل الدفع', en: 'Failed', tone: 'info' },
  partially_refunded: { ar: 'مسترد جزئيًا', en: 'Part refunded', tone: 'info' },
  refunded: { ar: 'مسترد', en: 'Refunded', tone: 'info' },
}

/** What the server counted by status, in the order in which orders go through them. */
export function inSteps<Status extends string>(
  statuses: StatusTable<Status>,
  counts: Partial<Record<Status, number>>,
): [status: Status, count: number][] {
  const order = statusesIn(statuses)
  const counted = Object.entries(counts) as [Status, number][]
  return counted.sort(([one], [other]) => order.indexOf(one) - order.indexOf(other))
}

export const ECOM_PAYMENT_METHODS: Names<NonNullable<EcomOrderFin['payment_method']>> = {
  card: { ar: 'بطاقة', en: 'Card' },
  mada: { ar: 'مدى', en: 'Mada' },
  apple_pay: { ar: 'Apple Pay', en: 'Apple Pay' },
  wallet: { ar: 'محفظة', en: 'Wallet' },
  bank_transfer: { ar: 'تحويل بنكي', en: 'Bank transfer' },
  cod: { ar: 'الدفع عند الاستلام', en: 'Cash on delivery' },
  other: { ar: 'أخرى', en: 'Other' },
}

/** What is posted on accounts of the company's choice. */
export const ECOM_ACCOUNT_ROLES: Names<EcomAccountStatus['role']> = {
  clearing: { ar: 'مقاصة البوابات', en: 'Gateway clearing' },
  advances: { ar: 'دفعات مقدمة من العملاء', en: 'Customer advances' },
  fees: { ar: 'رسوم البوابات', en: 'Gateway fees' },
  bank: { ar: 'البنك', en: 'Bank' },
  vat: { ar: 'ضريبة القيمة المضافة', en: 'VAT' },
  receivable: { ar: 'العملاء (ذمم)', en: 'Customers (receivable)' },
  revenue: { ar: 'إيرادات المبيعات', en: 'Sales revenue' },
}

export const SYNC_OUTCOME_TONES: StatusTable<EcomSyncLogEntry['outcome']> = {
  ok: { ar: 'تم', en: 'OK', tone: 'good' },
  duplicate: { ar: 'مكرر (تم تجاهله بأمان)', en: 'Duplicate (safely ignored)', tone: 'none' },
  conflict: { ar: 'تعارض', en: 'Conflict', tone: 'warn' },
  rejected: { ar: 'مرفوض', en: 'Rejected', tone: 'risk' },
  rate_limited: { ar: 'تجاوز الحد', en: 'Rate limited', tone: 'warn' },
  error: { ar: 'خطأ', en: 'Error', tone: 'risk' },
}

export const STORE_KINDS: Names<EcomStore['kind']> = {
  general: { ar: 'متجر عام (أي منتجات)', en: 'General store (any products)' },
  jewelry: { ar: 'مجوهرات (ذهب / فضة)', en: 'Jewelry (gold / silver)' },
}

export const STORE_ENVIRONMENTS: StatusTable<EcomStore['env']> = {
  test: { ar: 'تجريبي', en: 'Test', tone: 'warn' },
  live: { ar: 'مباشر', en: 'Live', tone: 'good' },
}

export const STORE_STATUSES: StatusTable<EcomStore['status']> = {
  active: { ar: 'نشط', en: 'Active', tone: 'good' },
  paused: { ar: 'موقوف مؤقتًا', en: 'Paused', tone: 'none' },
  archived: { ar: 'مؤرشف', en: 'Archived', tone: 'none' },
}

export const PRICE_REQUEST_STATUSES: StatusTable<EcomPriceRequest['status']> = {
  pending: { ar: 'معلّق', en: 'Pending', tone: 'warn' },
  approved: { ar: 'معتمد', en: 'Approved', tone: 'good', next: [] },
  rejected: { ar: 'مرفوض', en: 'Rejected', tone: 'risk', next: [] },
  expired: { ar: 'منتهٍ', en: 'Expired', tone: 'off', next: [] },
}

export const PRICE_CHANGE_DIRECTIONS: StatusTable<EcomPriceRequest['direction']> = {
  up: { ar: 'ارتفاع', en: 'Increase', tone: 'risk' },
  down: { ar: 'انخفاض', en: 'Decrease', tone: 'good' },
  mixed: { ar: 'متباين', en: 'Mixed', tone: 'warn' },
  new: { ar: 'تسعير أول', en: 'First pricing', tone: 'none' },
}

/** Where a price comes from. */
export const PRICE_SOURCES: Names<EcomPriceRequest['source']> = {
  manual: { ar: 'يدوي', en: 'Manual' },
  spot: { ar: 'من سعر الأونصة', en: 'From ounce' },
  feed: { ar: 'تلقائي', en: 'Automatic' },
}
