import { moduleTexts } from '../../foundation/text/moduleTexts'

export const checkInText = moduleTexts({
  sections: ['أقسام الورديات', 'Sections'],
  live: ['المراقبة المباشرة', 'Live board'],
  policy: ['سياسات الدوام', 'Policies'],
  sheet: ['كشف الحضور اليومي', 'Daily sheet'],
  month: ['ملخص الشهر', 'Month summary'],
  shifts: ['الورديات', 'Shifts'],
  assign: ['تعيين الورديات', 'Assignments'],
  rotations: ['المناوبات الدورية', 'Rotations'],
  members: ['فريق المشاريع', 'Project teams'],
  sites: ['مواقع العمل', 'Work sites'],
  ramadan: ['دوام رمضان', 'Ramadan hours'],
  remote: ['عن بُعد', 'Remote days'],
  not_enabled: [
    'الحضور المتقدم غير مفعّل بعد: نفّذ ملف الترحيل {file} في Supabase ثم أعد تحميل الصفحة.',
    'Advanced attendance is not enabled yet: run the migration {file} in Supabase, then reload.',
  ],

  must_be_there: ['يُشترط وجودك داخل موقع العمل.', 'You must be at a work site.'],
  no_fence: ['لا يوجد سياج جغرافي مفعّل.', 'No geofence is active.'],
  punch_in: ['تسجيل حضور', 'Check in'],
  punch_out: ['تسجيل انصراف', 'Check out'],
  no_location: [
    'تعذّر تحديد موقعك؛ فعّل خدمة الموقع وأعد المحاولة.',
    'Could not get your location; enable location and retry.',
  ],
  outside: ['أنت خارج نطاق موقع العمل ({n} م).', 'You are outside the work site ({n} m).'],
  no_site: ['لا يوجد موقع عمل مفتوح لك اليوم.', 'No work site is open to you today.'],
  in_first: ['سجّل الحضور أولًا.', 'Check in first.'],
  checked_in: ['تم تسجيل حضورك {time}', 'Checked in at {time}'],
  checked_out: ['تم تسجيل انصرافك {time}', 'Checked out at {time}'],
  changed: ['تغيّر يومك في هذه اللحظة؛ أعد المحاولة.', 'Your day was changed at this very moment; please try again.'],

  sheet_title: ['كشف الحضور اليومي', 'Daily attendance sheet'],
  type_time: ['أدخل وقت الحضور مثل 8:00 ص', 'Enter check-in like 8:00 AM'],
  absent: ['غائب', 'Absent'],
  saved: ['محفوظ', 'Saved'],

  month_title: ['ملخص الشهر: الإضافي والتأخير', 'Month summary: overtime and lateness'],
  report_title: ['ملخص الحضور والإضافي', 'Attendance & overtime summary'],
  days: ['أيام الحضور', 'Days'],
  absences: ['الغياب', 'Absent'],
  late_min: ['دقائق التأخير', 'Late min'],
  early_min: ['دقائق مبكرة', 'Early min'],
  ot_hours: ['ساعات إضافي', 'OT hours'],
  ot_pay: ['أجر الإضافي (150%)', 'OT pay (150%)'],
  late_value: ['قيمة التأخير', 'Late value'],
  month_note: [
    'أجر الساعة = الراتب الأساسي ÷ 30 ÷ 8، والإضافي بنسبة 150%. تنتقل هذه الأرقام تلقائيًا إلى مسير الرواتب لنفس الشهر.',
    'Hourly wage = basic ÷ 30 ÷ 8; overtime at 150%. These figures flow into the payroll of the same month.',
  ],
})
