import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the sidebar and the header say. */
export const navigationText = moduleTexts({
  search_system: ['البحث في النظام', 'Search the system'],
  find_screen: ['ابحث عن شاشة', 'Find a screen'],
  no_screen: ['لا توجد شاشة مطابقة', 'No matching screen'],
  accordion: ['الأكورديون: إدارة واحدة مفتوحة في كل مرة', 'Accordion: keep one section open at a time'],
  one_at_a_time: ['واحدة فقط', 'One at a time'],
  collapse_all: ['طيّ الكل', 'Collapse all'],
  collapse: ['اضغط للطيّ', 'Click to collapse'],
  expand: ['اضغط للفتح', 'Click to expand'],
  quick_links: ['روابط سريعة', 'Quick links'],
  locked: ['هذه الخدمة غير متاحة ضمن صلاحياتك.', 'This service is not included in your permissions.'],
  withdrawn: ['لم تعد «{name}» ضمن صلاحياتك.', '“{name}” is no longer among your permissions.'],
  company: ['الشركة', 'Company'],
  choose_company: ['اختر الشركة…', 'Select company…'],
})

export const quickAccessText = moduleTexts({
  btn: ['وصول سريع', 'Quick access'],
  w1: ['وصول', 'Quick'],
  w2: ['سريع', 'access'],
  open: ['فتح مركز الوصول السريع', 'Open the Quick Access Centre'],
  title: ['مركز الوصول السريع', 'Quick Access Centre'],
  search: ['ابحث عن إجراء… (Ctrl+K)', 'Search actions… (Ctrl+K)'],
  favs: ['مفضّلتي', 'My favourites'],
  recent: ['آخر ما فتحته', 'Recently opened'],
  all: ['عرض الكل', 'View all'],
  back: ['كل الأقسام', 'All departments'],
  close: ['إغلاق', 'Close'],
  empty: ['لا توجد نتائج', 'No results'],
  none: ['لا توجد أقسام متاحة لك حالياً', 'No departments are available to you'],
  fresh: ['إجراءات جديدة', 'New actions'],
  daily: ['متابعة يومية', 'Daily follow-up'],
  locked: ['غير متاح ضمن صلاحياتك', 'Not included in your permissions'],
  add: ['أضف {n} إلى المفضلة', 'Add {n} to favourites'],
  del: ['أزل {n} من المفضلة', 'Remove {n} from favourites'],
  foot: ['مفضّلتك تُحفظ في هذا المتصفح فقط', 'Your favourites are saved in this browser only'],
})

/** What the bells of the header say. */
export const requestsMenuText = moduleTexts({
  decide_return: ['قرار في المرتجع {number}', 'Decide on return {number}'],
  head: ['الطلبات', 'Requests'],
  summary: ['ملخص الطلبات', 'Request summary'],
  empty: ['لا توجد طلبات تحتاج إجراءً', 'No requests need action'],
  approvals: ['بانتظار اعتمادك', 'Waiting for your approval'],
  departments: ['طلبات أقسام بانتظار قرارك', 'Departmental requests waiting for your decision'],
  fulfil: ['اعتُمد وينتظر التنفيذ في قسمك', 'Approved — awaiting action by your department'],
  mine: ['طلباتي الجارية (بانتظار الاعتماد)', 'My requests in progress'],
  late: ['متأخرة عن مهلتها (تصعيد)', 'Past their SLA (escalated)'],
  hiring: ['طلبات توظيف بانتظار الموارد البشرية', 'Hiring requests awaiting HR'],
  recurring: ['الفواتير المتكررة', 'Recurring invoices'],
  all: ['فتح الطلبات والمعاملات', 'Open Requests'],
})
