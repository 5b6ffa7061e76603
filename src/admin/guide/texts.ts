import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the guide says around its contents. */
export const guideText = moduleTexts({
  title: ['دليل الاستخدام', 'User guide'],
  subtitle: ['تعرّف على الإدارات وخدماتها وكيف تبدأ', 'Learn the departments, their services and how to start'],
  depts: ['الإدارات والخدمات', 'Departments & services'],
  start: ['البدء السريع', 'Quick start'],
  more: ['ما يمكن إضافته', 'What can be added'],
  request: ['طلب خدمة', 'Request a service'],
  mine: ['طلباتي', 'My requests'],
  support: ['الدعم', 'Support'],

  search: ['ابحث عن خدمة أو إدارة…', 'Search a service or department…'],
  none_found: ['لا توجد نتائج. إن لم تجد ما تريد فاطلبه.', 'No results. If you cannot find it, request it.'],
  how: ['كيف تبدأ', 'How to start'],
  services: ['خدمات هذه الإدارة', 'Services in this department'],
  locked: [
    '🔒 هذه الخدمة خارج صلاحياتك. يمكنك طلبها من تبويب «طلب خدمة».',
    '🔒 This service is outside your permissions. You can ask for it in the tab “Request a service”.',
  ],
  is_locked: ['خارج صلاحياتك', 'Outside your permissions'],
  open: ['فتح الإدارة', 'Open department'],
  addition: ['أحتاج إضافة هنا', 'I need an addition here'],
  addition_in: ['إضافة في {name}', 'Addition in {name}'],

  questions: ['أسئلة شائعة', 'Common questions'],
  grows: [
    'النظام مبني لينمو معك: ما ينقصك يُضاف خدمةً في إدارة قائمة، أو إدارةً جديدة كلياً.',
    'The system is built to grow: what you miss is added as a service in an existing department or as a brand-new one.',
  ],
  grows_list: [
    'هذه أمثلة لم تُفعَّل بعد، ويمكنك طلبها.',
    'The list below gives examples that are not enabled yet and can be requested.',
  ],
  request_this: ['اطلب هذه', 'Request this'],

  contact: ['تواصل مع الدعم', 'Contact support'],
  ask: ['اسأل الدعم عبر واتساب', 'Ask support on WhatsApp'],
  question_from: ['استفسار من {company} حول النظام', 'Question from {company} about the system'],
  a_customer: ['عميل', 'a customer'],
  expansions: [
    'للتوسعات والخدمات الجديدة استخدم «طلب خدمة» ليصلنا طلبك كاملاً.',
    'For expansions and new services use “Request a service” so your request reaches us complete.',
  ],
})
