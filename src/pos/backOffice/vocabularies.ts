import type { StatusTable } from '../../foundation/records/statuses'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { escapeHtmlText } from '../../foundation/text/html'

// What the screens for registers and their devices call things. Records hold the keys.

/** The devices of a till. */
export const POS_DEVICE_SLOT_LABELS = {
  scanner: { ar: 'ماسح الباركود', en: 'Barcode scanner' },
  receipt: { ar: 'طابعة الإيصالات', en: 'Receipt printer' },
  drawer: { ar: 'درج النقد', en: 'Cash drawer' },
  label: { ar: 'طابعة الملصقات', en: 'Label printer' },
  bridge: { ar: 'جسر الأجهزة (Bridge)', en: 'Hardware bridge' },
}

/** What this browser knows of a device. Only "confirmed" means that the device itself answered. */
export const DEVICE_STATUS_LEVELS = {
  not_configured: { ar: 'غير مُعدّ', en: 'Not configured', tone: 'none' },
  configured: { ar: 'مُعدّ', en: 'Configured', tone: 'info' },
  available: { ar: 'متاح', en: 'Available', tone: 'good' },
  command_sent: { ar: 'أُرسل أمر', en: 'Command sent', tone: 'warn' },
  confirmed: { ar: 'مؤكَّد', en: 'Confirmed', tone: 'done' },
  error: { ar: 'خطأ', en: 'Error', tone: 'risk' },
} satisfies StatusTable<string>

export const DEVICE_STATUS_HINTS = {
  not_configured: { ar: 'لم يُحدَّد الجهاز بعد.', en: 'Device not set up yet.' },
  configured: { ar: 'البيانات محفوظة لكن لم يُختبر الاتصال.', en: 'Saved, connection not tested.' },
  available: { ar: 'المتصفح يستطيع الوصول للجهاز.', en: 'The browser can reach the device.' },
  command_sent: { ar: 'أُرسل الأمر؛ الجهاز لا يرجع تأكيدًا.', en: 'Command sent; the device gives no feedback.' },
  confirmed: { ar: 'وصلت استجابة فعلية من الجهاز.', en: 'A real response came from the device.' },
  error: { ar: 'فشل آخر اختبار.', en: 'The last test failed.' },
}

/** The keys that a cashier can give a shortcut. */
export const POS_FKEYS = ['F1', 'F2', 'F3', 'F4', 'F5', 'F6', 'F7', 'F8', 'F9', 'F10', 'F11', 'F12'] as const

export const POS_HOTKEY_LABELS = {
  focus: { ar: 'مسح/تركيز', en: 'Scan / focus' },
  qty: { ar: 'الكمية', en: 'Quantity' },
  pay: { ar: 'الدفع', en: 'Pay' },
  price: { ar: 'تعديل السعر', en: 'Price override' },
  customer: { ar: 'العميل', en: 'Customer' },
  returns: { ar: 'المرتجع', en: 'Return' },
  hold: { ar: 'تعليق', en: 'Hold' },
  reprint: { ar: 'إعادة طباعة', en: 'Reprint' },
  drawer: { ar: 'فتح الدرج', en: 'Open drawer' },
}

/** The kinds of the catalogue of devices and payment providers. */
export const DEVICE_PROFILE_KINDS = {
  receipt_printer: { ar: 'طابعة إيصالات', en: 'Receipt printer' },
  cash_drawer: { ar: 'درج النقد', en: 'Cash drawer' },
  barcode_scanner: { ar: 'ماسح باركود', en: 'Barcode scanner' },
  card_terminal: { ar: 'جهاز نقاط البيع (مدى)', en: 'Card terminal' },
  label_printer: { ar: 'طابعة ملصقات', en: 'Label printer' },
  payment_provider: { ar: 'مزود الدفع', en: 'Payment provider' },
}

/** How well an entry of the catalogue is known to work. */
export const DEVICE_EVIDENCE_LEVELS = {
  listed: { ar: 'مذكور في مصدر عام', en: 'Named by a public source' },
  catalogue: { ar: 'طراز شائع: تأكد من المورّد', en: 'Common model: confirm with vendor' },
  tested: { ar: 'مُجرَّب فعليًا', en: 'Tested on a real device' },
}

/** What a printer prints when somebody tries it. */
export const deviceTestPageHtml = (name: string): string =>
  `<!doctype html><html dir="rtl"><head><meta charset="utf-8"><style>@page{margin:2mm}
body{font:12px Tahoma,Arial,sans-serif;text-align:center}</style></head>
<body><b>${escapeHtmlText(name)}</b><br>${riyadhTimestamp(new Date())}<br>— TEST —</body></html>`
