/*
 * Holds the wording of the hardware screen in Arabic and English and turns it into one lookup
 * function. Callers pass the current language and a key, as in hardwareText(lang, 'scanned'), and
 * get the text to show. The device tests build some of their keys from the kind of device, so key
 * names here are tied to code there. The wording also keeps to what the program can know: a sent
 * command is called sent, and a received scan is called real.
 */
import { moduleTexts } from '../../../foundation/text/moduleTexts'

/**
 * Each entry is a pair with Arabic first and English second; swapping the two would show the wrong
 * language. PrinterTest puts its keys together: for the kind 'label' it asks for test_label as the
 * button's text and label_page as the heading of the printed page, and for 'receipt' for
 * test_receipt and receipt_page. A search for the whole key won't find those uses, so rename them
 * in both places. The braces in keys_wrong mark a place to be filled, and {action} must be spelled
 * alike in both languages.
 */
export const hardwareText = moduleTexts({
  honest: [
    'هذه الحالات تخص هذا الجهاز فقط. لا يُعرض «نجاح» لأي أمر لم يؤكده الجهاز نفسه: طباعة الإيصال وفتح الدرج يُسجَّلان «أُرسل أمر» فقط.',
    'These states belong to this device only. Nothing shows "success" unless the device itself confirmed it: receipt printing and drawer opening are recorded as "command sent" only.',
  ],
  unsupported_browser: [
    'هذا المتصفح لا يدعم Web Serial/WebUSB (استخدم Chrome أو Edge).',
    'this browser lacks Web Serial/WebUSB (use Chrome or Edge).',
  ],
  not_linked: ['الدرج غير مربوط بعد.', 'drawer not linked yet.'],
  no_bridge: [
    'لا يوجد جسر أجهزة مثبّت؛ كل شيء يعمل عبر المتصفح.',
    'no hardware bridge installed; everything runs through the browser.',
  ],
  connection: ['طريقة الاتصال', 'Connection'],
  last_test: ['آخر اختبار', 'last test'],
  model: ['الطراز', 'Model'],
  model_hint: ['الطراز (اختياري)', 'Model (optional)'],
  paper: ['عرض الورق', 'Paper width'],
  legend: ['معنى الحالات', 'What each state means'],

  test_scanner: ['اختبار الماسح', 'Test scanner'],
  scan_now: ['امسح أي باركود الآن…', 'Scan any barcode now…'],
  scanned: ['استُلمت قراءة فعلية من الماسح.', 'A real scan was received from the scanner.'],
  test_receipt: ['طباعة إيصال تجريبي', 'Print test receipt'],
  receipt_page: ['اختبار طابعة الإيصالات', 'Receipt printer test'],
  test_label: ['طباعة ملصق تجريبي', 'Print test label'],
  label_page: ['اختبار طابعة الملصقات', 'Label printer test'],
  link_drawer: ['ربط الدرج', 'Link drawer'],
  linked: ['رُبط الدرج بهذا الجهاز.', 'Drawer linked to this device.'],
  link_failed: ['لم يُربط الدرج.', 'Drawer was not linked.'],
  unlink: ['فصل', 'Unlink'],
  test_drawer: ['إرسال أمر فتح تجريبي', 'Send test open'],
  pulse_sent: [
    'أُرسل أمر الفتح. إن لم ينفتح الدرج فافحص كابل الطابعة.',
    'Open command sent. If the drawer stays shut, check the printer cable.',
  ],
  pulse_failed: ['تعذّر إرسال الأمر.', 'Could not send the command.'],

  keys: ['اختصارات لوحة المفاتيح (لهذا الجهاز)', 'Keyboard shortcuts (this device)'],
  keys_wrong: [
    'مفتاح مكرر أو غير صالح عند «{action}». لكل إجراء مفتاح مختلف.',
    'Duplicate or invalid key at "{action}". Each action needs its own key.',
  ],
  save: ['حفظ', 'Save'],
  keys_saved: ['حُفظت الاختصارات على هذا الجهاز.', 'Shortcuts saved on this device.'],
  defaults: ['الافتراضي', 'Defaults'],

  catalogue_missing: [
    'كتالوج الأجهزة غير مفعّل بعد: شغّل ملف SQL الخاص به في قاعدة البيانات.',
    'The device catalogue is not enabled yet: run its SQL file on the database.',
  ],
  catalogue: ['أجهزة ومزودو الدفع لكل نقطة بيع', 'Devices and payment providers per register'],
  cards_by_hand: [
    'بطاقات مدى اليوم: يُدخل الكاشير رقم الموافقة من الجهاز يدويًا. لا يدّعي النظام اتصالًا مباشرًا بأي جهاز دفع.',
    'Card payments today: the cashier types the approval number from the terminal. The system does not claim a direct link to any terminal.',
  ],
  catalogue_failed: ['تعذّر تحميل الكتالوج.', 'Could not load the catalogue.'],
  register: ['نقطة البيع', 'Register'],
  kind: ['النوع', 'Kind'],
  entry: ['الجهاز أو المزود', 'Device or provider'],
  choose_entry: ['اختر من الكتالوج', 'Choose from catalogue'],
  terminal: ['رقم الجهاز / التاجر', 'Terminal / merchant ID'],
  terminal_hint: ['رقم الجهاز / التاجر (اختياري)', 'Terminal / merchant ID (optional)'],
  add: ['إضافة لهذه النقطة', 'Add to this register'],
  remove: ['حذف', 'Remove'],
  none_attached: ['لا توجد أجهزة مضافة بعد.', 'Nothing added yet.'],
})
