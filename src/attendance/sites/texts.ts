/*
 * Holds the Arabic and English wordings for work sites and their zones, and exports what
 * moduleTexts makes of them. Each key has a pair with the Arabic first. A few wordings carry {n},
 * the place of a number, which has to stand in both languages of the pair.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Some wordings state rules that code has to keep, so both must change together. That no selected
 * employee means everyone is said in zones_hint and again in employees. That an expansion ends by
 * itself rests on zoneStatus: one until 2026-10-10 still holds on that day and is over on the
 * 11th.
 */
export const siteText = moduleTexts({
  active_sites: ['مواقع نشطة', 'Active sites'],
  my_name: ['اسم موقعي الحالي', 'Name for my location'],
  add_mine: ['إضافة موقعي الحالي', 'Add my location'],
  added: ['أُضيف الموقع الحالي', 'Current location added'],
  no_position: [
    'تعذّر تحديد موقعك. اسمح بالوصول إلى الموقع في المتصفح.',
    'Could not get your location. Allow location access in the browser.',
  ],
  metres: ['{n} م', '{n} m'],

  zones: ['إدارة نطاقات العمل: التخصيص والتوسعة والخريطة', 'Zone management: assignment, expansion and map'],
  zones_hint: [
    'اختر نطاقًا ثم حرّك مركزه بالنقر على الخريطة، وغيّر المسافة، وحدّد الموظفين المسموح لهم به. إن لم تحدد موظفين فهو لكل الموظفين. التوسعة المؤقتة تنتهي تلقائيًا في التاريخ الذي تحدده.',
    'Pick a zone, click the map to move its centre, change the radius and choose which employees may use it. No employees selected means everyone. A temporary expansion ends by itself on the date you set.',
  ],
  pick: ['— اختر نطاقًا —', '— Pick a zone —'],
  zone: ['النطاق', 'Zone'],
  status: ['الحالة:', 'Status:'],
  map: ['خريطة النطاق', 'Map of the zone'],
  radius: ['النطاق (متر)', 'Radius (m)'],
  temp_radius: ['توسعة مؤقتة (متر)', 'Temporary radius (m)'],
  temp_until: ['تنتهي التوسعة في', 'Expansion ends'],
  valid_from: ['صالح من', 'Valid from'],
  valid_to: ['صالح حتى', 'Valid to'],
  notes: ['ملاحظات', 'Notes'],
  employees: ['الموظفون المسموح لهم (بدون اختيار = الجميع)', 'Allowed employees (none = everyone)'],
  find_employee: ['ابحث بالاسم أو القسم', 'Search by name or department'],
  more_employees: ['و{n} غيرهم: ابحث بالاسم أو القسم', 'and {n} more: search by name or department'],
  save: ['حفظ قواعد النطاق', 'Save zone rules'],
  saved: ['حُفظت قواعد النطاق', 'Zone rules saved'],
  unassigned: [
    'تنبيه: إذا وُجدت نطاقات في الشركة ولم يُخصَّص لموظف أي نطاق، لا يستطيع تسجيل الحضور حتى تخصّص له نطاقًا.',
    'Note: when the company has zones, an employee with no zone assigned cannot check in until you assign one.',
  ],
})
