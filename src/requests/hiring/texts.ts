/*
 * Holds the Arabic and English wording for recruitment and, as soon as the module is loaded, hands
 * one of its entries on to the messages for refused saves.
 */
import { addRefusals } from '../../foundation/forms/saveMessages'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * In each pair Arabic comes first and English second; swapping them would show the wrong language.
 */
export const hiringText = moduleTexts({
  vacancy_not_open: ['لم تعد الوظيفة متاحة', 'This position is no longer open'],
  referred_by: ['رشّحه', 'Referred by'],

  tab: ['التوظيف', 'Recruitment'],
  new_vac: ['وظيفة جديدة', 'New vacancy'],
  pending: ['طلبات توظيف بانتظار الموارد البشرية', 'Hiring requests awaiting HR'],
  open: ['الوظائف المنشورة', 'Published vacancies'],
  closed: ['مغلقة / مرفوضة', 'Closed / rejected'],
  none: ['لا توجد طلبات توظيف', 'No hiring requests'],
  approve: ['اعتماد ونشر', 'Approve & publish'],
  close: ['إغلاق الوظيفة', 'Close vacancy'],
  by: ['بطلب', 'Requested by'],
  no_apps: ['لا يوجد متقدمون بعد', 'No applicants yet'],
  count: ['عدد الشواغر', 'Openings'],
  closing: ['آخر موعد للتقديم', 'Closing date'],
  salary: ['الراتب المستهدف', 'Target salary'],
  direct: ['منشورة من الموارد البشرية', 'Published by HR'],
})
// The second argument has to be a key of `hiringText`, so rename both together.
addRefusals(hiringText, 'vacancy_not_open')
