import { DAYS } from '../../foundation/text/fillCounts'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What the dashboard of requests says. */
export const requestDashboardText = moduleTexts({
  hero: ['طلبات قيد المعالجة', 'Requests in progress'],
  hero_cap: ['من إجمالي {t:طلب واحد|طلبين|# طلبات|# طلبًا|# طلب}', 'of {t:# total request|# total requests}'],
  avg: ['متوسط زمن الحسم (يوم)', 'Avg. decision time (days)'],
  appr: ['نسبة الاعتماد', 'Approval rate'],
  sla: ['الالتزام بالمهلة', 'SLA compliance'],
  sla_sub: ['من الطلبات المفتوحة', 'of open requests'],
  trend: ['اتجاه الطلبات (6 أشهر)', 'Request trend (6 months)'],
  funnel: ['مسار الطلبات', 'Request funnel'],
  submitted: ['مُقدَّمة', 'Submitted'],
  decided: ['محسومة', 'Decided'],
  approved: ['معتمدة', 'Approved'],
  dept: ['الطلبات حسب قسم مقدّم الطلب', 'Requests by requester department'],
  stuck: ['مراحل عالقة (بانتظار إجراء)', 'Stuck stages (awaiting action)'],
  week: ['التقديم حسب اليوم', 'Submissions by weekday'],
  by_type: ['الطلبات حسب النوع', 'Requests by type'],
  alerts: ['التنبيهات', 'Alerts'],
  recent: ['أحدث الطلبات', 'Latest requests'],
  i_overdue: [
    '{n:طلب واحد تجاوز مهلته|طلبان تجاوزا مهلتهما|# طلبات تجاوزت مهلتها|# طلبًا تجاوز مهلته|# طلب تجاوز مهلته} — صعِّد المتابعة.',
    '{n:# request is past its|# requests are past their} deadline — escalate follow-up.',
  ],
  i_bottleneck: [
    'عنق زجاجة: «{name}» لديه {n:طلب واحد|طلبان|# طلبات|# طلبًا|# طلب} بانتظار إجراء.',
    'Bottleneck: “{name}” has {n:# request|# requests} awaiting action.',
  ],
  i_avg: [`متوسط زمن حسم الطلب ${DAYS}.`, 'Average time to decide a request is {n:# day|# days}.'],
  i_rejects: [
    '{n}% من الطلبات المحسومة رُفضت — راجع وضوح النماذج والصلاحيات.',
    '{n}% of decided requests were rejected — review form clarity and permissions.',
  ],
  i_steady: ['سير الطلبات سليم.', 'Request flow looks healthy.'],
})
