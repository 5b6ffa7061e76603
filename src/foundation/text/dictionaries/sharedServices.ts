import type { Texts } from './texts'

export const SHARED_SERVICES_TEXTS = {
  // meetings
  ss_mt_min: ['دقيقة', 'min'],
  ss_mt_by: ['المنظِّم', 'Organiser'],
  ss_mt_copy: ['نسخ الرابط', 'Copy link'],
  ss_mt_copied: ['تم النسخ', 'Copied'],
  ss_mt_cancel_meeting: ['إلغاء الاجتماع', 'Cancel meeting'],
  ss_mt_cancel_confirm: ['تأكيد إلغاء الاجتماع', 'Confirm cancelling the meeting'],
  ss_mt_hint: ['يمكنك إضافة اجتماع جديد أو مراجعة الجدول.', 'You can add a new meeting or review the schedule.'],
  // common
  ss_close: ['إغلاق', 'Close'],
  ss_show_more: ['عرض المزيد', 'Show more'],
  ss_show_less: ['عرض أقل', 'Show less'],
  ss_err_load: ['تعذّر تحميل البيانات أو حفظها.', 'The data could not be loaded or saved.'],
  ss_retry: ['إعادة المحاولة', 'Try again'],
  ss_subtitle: ['الطلبات · التواصل · الخدمات الداخلية', 'Requests · Communication · Internal Services'],
  ss_run_sql_5b: [
    'شغّل phase5b-migration.sql في Supabase لتفعيل هذه الميزة.',
    'Run phase5b-migration.sql in Supabase to enable this feature.',
  ],
  // news ticker
  ss_tk_title: ['آخر الأخبار', 'Latest news'],
  ss_tk_decree: ['قرار', 'Decision'],
  ss_tk_compliance: ['امتثال', 'Compliance'],
  ss_tk_calendar: ['تقويم', 'Calendar'],
  ss_tk_job: ['وظيفة جديدة', 'New job'],
  ss_tk_celebration: ['تهنئة', 'Congratulations'],
  // request tracking
  ss_tracking_hint: [
    'ستظهر هنا حالة كل طلب من البداية إلى النهاية.',
    'The status of each request will appear here, start to finish.',
  ],
  ss_stage: ['المرحلة الحالية', 'Current stage'],
  ss_next: ['الإجراء التالي', 'Next action'],
  ss_next_submit: ['إرسال المسودة', 'Submit the draft'],
  ss_next_dept: ['بانتظار الموافقة المبدئية من {d}', 'Waiting for preliminary approval from {d}'],
  ss_next_final: ['بانتظار الاعتماد النهائي من المدير العام', "Waiting for the General Manager's final approval"],
  ss_next_done: ['اكتمل الطلب', 'Request completed'],
  ss_dept_hr: ['الموارد البشرية', 'Human Resources'],
  ss_dept_warehouse: ['المستودعات', 'Warehouses'],
  ss_dept_finance: ['المالية', 'Finance'],
  // directory
  // directory fields
  // directory checks
  // directory import
  ss_imp_err_type: ['الملف يجب أن يكون Excel أو CSV.', 'The file must be Excel or CSV.'],
  ss_imp_err_size: ['الملف أكبر من 2 ميجابايت.', 'The file is larger than 2 MB.'],
  ss_imp_err_headers: [
    'لم يُعثر على عمود «اسم الموظف». استخدم القالب الرسمي.',
    'No "Employee Name" column found. Use the official template.',
  ],
  ss_imp_err_rows: ['عدد الصفوف يتجاوز 2000.', 'More than 2000 rows.'],
  ss_imp_err_empty: ['الملف لا يحتوي صفوفاً.', 'The file has no rows.'],
  ss_imp_err_read: ['تعذّرت قراءة الملف.', 'The file could not be read.'],
  // import changes
  // vacancies
  // announcements
  // occasions
  // permissions
  ss_perm_title: ['صلاحيات مركز الخدمات المشتركة', 'Shared Services permissions'],
  ss_grant_shared_services_news_view: ['عرض الأخبار والإعلانات', 'View news & announcements'],
  ss_grant_shared_services_news_create: ['إنشاء خبر / إعلان', 'Create news / announcements'],
  ss_grant_shared_services_news_edit: ['تعديل الأخبار', 'Edit news'],
  ss_grant_shared_services_news_publish: ['نشر الأخبار وإدارة الشريط الإخباري', 'Publish news & manage the ticker'],
  ss_grant_shared_services_news_delete: ['حذف الأخبار', 'Delete news'],
  ss_grant_shared_services_decisions_create: ['إصدار القرارات', 'Issue decisions'],
  ss_grant_shared_services_celebrations_publish: ['نشر التهاني والاحتفالات', 'Publish celebrations'],
  ss_grant_shared_services_celebrations_templates: ['إدارة قوالب التهنئة', 'Manage greeting templates'],
  ss_grant_shared_services_jobs_manage: ['إدارة الوظائف الشاغرة', 'Manage job vacancies'],
  ss_grant_requests_oversight: [
    'الرقابة العليا على الطلبات والمعاملات وتقاريرها',
    'Requests oversight & reports (senior management)',
  ],
  ss_grant_shared_services_directory_view: ['عرض دليل التواصل', 'View the directory'],
  ss_grant_shared_services_directory_create: ['دليل التواصل: إضافة', 'Directory: add'],
  ss_grant_shared_services_directory_edit: ['دليل التواصل: تعديل (كل الأقسام)', 'Directory: edit (all departments)'],
  ss_grant_shared_services_directory_import: ['دليل التواصل: استيراد Excel', 'Directory: Excel import'],
  ss_grant_shared_services_directory_export: ['دليل التواصل: تصدير Excel', 'Directory: Excel export'],
  ss_grant_shared_services_directory_manage_department: [
    'دليل التواصل: إدارة قسمي فقط',
    'Directory: manage my department only',
  ],
} satisfies Texts
