/*
 * Lays out a sample dashboard: a leading figure, a grid of indicators, smaller tiles, coloured
 * cards, insights and alerts. The figures are constants written in the markup, and the texts come
 * from say, which takes the Arabic first and the English second. One detail object, with a title,
 * columns and invoice rows, is shared by several tiles, so they have the same list behind them.
 * Clicks lead at most to a toast, and no state is kept here.
 */
import { AlarmClock, Banknote, Package, ReceiptText, TrendingUp, Users } from 'lucide-react'
import { AlertList } from '../foundation/dashboard/AlertList'
import { DashCard } from '../foundation/dashboard/DashCard'
import { HeroKpi } from '../foundation/dashboard/HeroKpi'
import { InsightsPanel } from '../foundation/dashboard/InsightsPanel'
import type { KpiDetail } from '../foundation/dashboard/KpiDetailModal'
import { KpiGrid } from '../foundation/dashboard/KpiGrid'
import { KpiTile } from '../foundation/dashboard/KpiTile'
import { StatCard } from '../foundation/dashboard/StatCard'
import { showToast } from '../foundation/kit/notices/toasts'
import { ltr } from '../foundation/text/ltr'
import { formatInt, SAR } from '../foundation/text/numbers'
import { Sample } from './Sample'
import { type SampleInvoice, sampleInvoices } from './samples'
import { INVOICE_COLUMNS } from './TablesPart'
import { useSay } from './useSay'

export function DashboardPart() {
  // Because say comes from a hook, texts that use it have to be built during render, which is why
  // the detail object below is not a module constant.
  const say = useSay()
  // Four places take this one object: two items of the indicator grid, one small tile and one
  // coloured card. A change to its rows or columns therefore shows in each of them. The columns
  // are those of the tables part, so the row type has to stay SampleInvoice for both. The 600 rows
  // are requested again at each render.
  const late: KpiDetail<SampleInvoice> = {
    title: say('فواتير متأخرة', 'Late invoices'),
    cols: INVOICE_COLUMNS,
    rows: sampleInvoices(600),
    // A chosen row only announces its invoice number in a toast, which proves that the right row
    // reached the handler without needing a record page.
    onRow: ({ number }) => showToast(number, 'info'),
  }
  // Several figures depend on each other and should be changed together. Sales of 1,284,560.75
  // over 412 invoices give the average of 3,117.87, and the paid 1,036,260.75 plus the open
  // 248,300 give the same sales. The rise of 12.4, the 17 late invoices and the 9 low items return
  // in the insight texts. The late indicator sets goodUp to false because its rise of 9 is bad
  // news. In the Arabic insight the Latin customer name goes through ltr, as it stands inside a
  // right-to-left sentence; the English one needs no such step. The alerts are triples of count,
  // text and handler, and one count is 0.
  return (
    <>
      <HeroKpi
        title={say('مبيعات هذا الشهر', 'Sales this month')}
        value={SAR(1_284_560.75)}
        delta={12.4}
        caption={say('مقارنة بالشهر السابق', 'against the month before')}
        series={[32, 41, 38, 52, 49, 61, 58, 74]}
        chips={[
          [say('فواتير', 'Invoices'), 412],
          [say('متوسط الفاتورة', 'Average invoice'), SAR(3117.87)],
        ]}
        testId="kit-hero"
      />
      <KpiGrid
        items={[
          {
            icon: ReceiptText,
            label: say('فواتير مستحقة', 'Open invoices'),
            value: SAR(248_300),
            delta: -4,
            sub: say('38 فاتورة', '38 invoices'),
            spark: [5, 7, 6, 9, 8, 12],
            detail: late,
          },
          {
            icon: AlarmClock,
            label: say('فواتير متأخرة أكثر من 90 يوماً', 'More than 90 days late'),
            value: 17,
            delta: 9,
            goodUp: false,
            spark: [2, 3, 3, 6, 8],
            warn: true,
            detail: late,
          },
          { icon: Package, label: say('أصناف في المخزون', 'Items in stock'), value: formatInt(18_204) },
          {
            icon: Users,
            label: say('عملاء جدد', 'New customers'),
            value: 26,
            delta: 18,
            sub: say('منذ بداية الشهر وحتى اليوم في جميع الفروع', 'since the first of the month, in all branches'),
            // This item has a click handler where the first two have a detail, so the grid shows
            // both ways of giving a tile an action. The toast text is a fixed word and does not
            // follow the language.
            onClick: () => showToast('customers', 'info'),
          },
        ]}
      />
      <Sample ar="أرقام صغيرة" en="Tiles">
        <div className="grid grid-cols-2 gap-3 sm:grid-cols-4">
          <KpiTile label={say('عدد الفواتير', 'Invoices')} value={412} />
          <KpiTile label={say('المتأخر', 'Late')} value={SAR(81_400)} bad detail={late} testId="kit-tile" />
          <KpiTile label={say('المدفوع', 'Paid')} value={SAR(1_036_260.75)} />
          <KpiTile label={say('لا قيمة', 'No value')} value="—" />
        </div>
      </Sample>
      <Sample ar="أرقام ملوّنة" en="Coloured cards">
        <div className="grid gap-3 sm:grid-cols-2 lg:grid-cols-4">
          <StatCard title={say('المبيعات', 'Sales')} value={SAR(1_284_560.75)} icon={TrendingUp} detail={late} />
          <StatCard title={say('المحصّل', 'Collected')} value={SAR(96_100)} icon={Banknote} tone="emerald" />
          <StatCard title={say('المتأخر', 'Late')} value={17} icon={AlarmClock} tone="rose" />
          <StatCard title={say('نقص المخزون', 'Low stock')} value={9} icon={Package} tone="amber" />
        </div>
      </Sample>
      <div className="grid gap-4 lg:grid-cols-[2fr_1fr]">
        <InsightsPanel
          title={say('ما الذي تقوله الأرقام', 'What the figures say')}
          badge={say('هذا الشهر', 'This month')}
          empty=""
          items={[
            {
              id: 'a',
              tone: 'good',
              text: say('ارتفعت المبيعات 12.4% عن الشهر السابق.', 'Sales rose by 12.4% over last month.'),
            },
            {
              id: 'b',
              tone: 'info',
              text: say(
                `أكبر عميل هو ${ltr('ACME Trading (KSA) Ltd.')} بنسبة 21%.`,
                'The largest customer is ACME Trading (KSA) Ltd. at 21%.',
              ),
            },
            {
              id: 'c',
              tone: 'warn',
              text: say('9 أصناف تحت حد إعادة الطلب.', '9 items are below their reorder level.'),
            },
            {
              id: 'd',
              tone: 'risk',
              text: say('17 فاتورة متأخرة أكثر من 90 يوماً.', '17 invoices are more than 90 days late.'),
            },
          ]}
        />
        <DashCard title={say('يحتاج إلى انتباه', 'Needs attention')}>
          <AlertList
            empty={say('لا شيء الآن', 'Nothing now')}
            items={[
              [3, say('طلبات شراء بانتظار الاعتماد', 'Purchase requests to approve'), () => {}],
              [128, say('أصناف بلا تكلفة', 'Items without a cost'), () => {}],
              [0, say('فواتير مرفوضة', 'Rejected invoices'), () => {}],
            ]}
          />
        </DashCard>
      </div>
    </>
  )
}
