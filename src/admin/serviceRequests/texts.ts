import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What requests to the operators say. */
export const requestText = moduleTexts({
  heading: ['طلب خدمة أو توسعة', 'Request a service or expansion'],
  heading_d: [
    'كلما كانت إجاباتك أوضح، قدّرنا حجم العمل بسرعة أكبر.',
    'The clearer your answers, the faster we can size it.',
  ],
  kind: ['نوع الطلب', 'Request type'],
  title: ['عنوان الطلب', 'Request title'],
  title_eg: ['مثال: تذاكر صيانة للعملاء مع مواعيد للرد', 'e.g. customer maintenance tickets with response deadlines'],
  priority: ['الأولوية', 'Priority'],
  needed_by: ['مطلوب قبل (اختياري)', 'Needed by (optional)'],
  contact_pref: ['وسيلة التواصل المفضلة', 'Preferred contact'],
  contact_value: ['رقم جوال أو بريد للتواصل معك', 'Phone or email to reach you'],
  short_title: ['اكتب عنواناً قصيراً للطلب (3 أحرف على الأقل).', 'Write a short title (3+ characters).'],
  short_goal: ['اشرح الهدف من الطلب ولو بجملة.', 'Explain the goal, even in one sentence.'],
  send: ['إرسال الطلب', 'Send request'],
  sending: ['جارٍ الإرسال…', 'Sending…'],
  or_whatsapp: ['أو أرسله عبر واتساب', 'Or send via WhatsApp'],
  not_enabled: [
    'استقبال الطلبات داخل النظام لم يُفعَّل بعد. يمكنك إرسال الطلب الآن عبر واتساب بنفس المحتوى.',
    'In-app requests are not enabled yet. You can send the same request through WhatsApp now.',
  ],
  received: ['تم استلام الطلب', 'Request received'],
  received_d: [
    'يمكنك متابعة حالته في «طلباتي». ولتسريع الأمر يمكنك إشعار الدعم عبر واتساب.',
    'You can follow its status in “My requests”. To speed things up you can notify support on WhatsApp.',
  ],
  notify: ['إشعار الدعم عبر واتساب', 'Notify support on WhatsApp'],
  another: ['طلب آخر', 'Another request'],
  no_tracking: ['متابعة الطلبات داخل النظام لم تُفعَّل بعد.', 'In-app request tracking is not enabled yet.'],
  none: ['لم ترسل أي طلب بعد.', 'You have not sent any request yet.'],
})
