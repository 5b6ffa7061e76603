import { ltr } from '../../foundation/text/ltr'
import { moduleTexts } from '../../foundation/text/moduleTexts'

/** What customers owe, and for how long. */
export const agingText = moduleTexts({
  hero: ['إجمالي الذمم المدينة', 'Total receivables'],
  heroCap: ['على {n:عميل واحد|عميلين|# عملاء|# عميلًا|# عميل}', 'across {n:# customer|# customers}'],
  over: ['متأخرة +30 يومًا', 'Over 30 days'],
  cr: ['نسبة التحصيل', 'Collection rate'],
  c30: ['محصّل آخر 30 يومًا', 'Collected last 30 d'],
  k_cust: ['عملاء مدينون', 'Customers owing'],
  k_over: ['متأخرة أكثر من 30 يومًا', 'Over 30 days late'],
  k_old: ['أكثر من 90 يومًا', 'Over 90 days'],
  k_rate: ['نسبة التحصيل', 'Collection rate'],
  stack: ['توزيع الذمم حسب العمر', 'Receivables by age'],
  b0_30: [`${ltr('0–30')} يوم`, '0–30 d'],
  b31_60: ['31–60', '31–60'],
  b61_90: ['61–90', '61–90'],
  b90plus: ['+90', '90+'],
  top: ['أكبر المدينين', 'Top debtors'],
  gauge: ['نسبة المتأخر أكثر من 30 يومًا', 'Share over 30 days late'],
  gaugeSub: ['من إجمالي الذمم (أقل = أفضل)', 'of total receivables (lower is better)'],
  tbl: ['تفاصيل العملاء', 'Customer details'],
  since_due: [
    `الأيام منذ تاريخ الاستحقاق، وما لم يُستحق بعد ضمن ${ltr('0-30')}.`,
    'Days since the due date. What isn’t due yet counts under 0-30.',
  ],
  i_overdue: [
    '{n}% من الذمم (قيمتها {v}) متأخرة أكثر من 30 يومًا — ابدأ حملة تحصيل.',
    '{n}% of receivables ({v}) are over 30 days late — start a collection drive.',
  ],
  i_old: [
    'ذمم عمرها أكثر من 90 يومًا بقيمة {v} (أكبرها «{name}») — خطر ديون معدومة، فكّر في مخصص.',
    'Receivables older than 90 days total {v} (largest: “{name}”) — bad-debt risk, consider a provision.',
  ],
  i_concentration: [
    '«{name}» يمثل {n}% من الذمم — تركّز مخاطرة على عميل واحد.',
    '“{name}” is {n}% of receivables — concentrated risk on one customer.',
  ],
  i_rate: [
    'حُصِّل {n}% مما اشتراه بالآجل العملاء المدينون الآن.',
    'Collected so far: {n}% of what those who owe now bought on credit.',
  ],
  i_collected30: ['المحصّل خلال آخر 30 يومًا: {v}.', 'Collected in the last 30 days: {v}.'],
  i_healthy: [
    'محفظة الذمم صحية: القليل متأخر أكثر من 30 يومًا، ولا شيء أكثر من 90.',
    'Receivables look healthy: little is over 30 days late, and nothing over 90.',
  ],
})
