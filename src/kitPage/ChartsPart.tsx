/*
 * Renders a responsive grid of titled cards, with chart components fed from fixed sample figures.
 * Two monthly series live at module level and go to several cards, while lists with translated
 * names are built inside the component, because their texts come from the say hook. Data flows one
 * way, from these constants through props into the charts, and the component keeps no state of its
 * own. The figures include edge cases such as a zero among the months, a long name and a series
 * with no entries.
 */
import { MoneyBars } from '../foundation/charts/MoneyBars'
import { Sparkline } from '../foundation/charts/Sparkline'
import { BarChart } from '../foundation/dashboard/BarChart'
import { BarList } from '../foundation/dashboard/BarList'
import { ColumnChart } from '../foundation/dashboard/ColumnChart'
import { CHART_COLOURS, monthName } from '../foundation/dashboard/chartParts'
import { DashCard } from '../foundation/dashboard/DashCard'
import { DonutChart } from '../foundation/dashboard/DonutChart'
import { Funnel } from '../foundation/dashboard/Funnel'
import { Gauge } from '../foundation/dashboard/Gauge'
import { LineChart } from '../foundation/dashboard/LineChart'
import { PercentBar } from '../foundation/dashboard/PercentBar'
import { StackedBar } from '../foundation/dashboard/StackedBar'
import { useLanguage } from '../foundation/text/language'
import { formatRiyals, formatShort, SAR } from '../foundation/text/numbers'
import { sampleMonths } from './samples'
import { useSay } from './useSay'

/**
 * The zero in eleventh place, between 820 and 910, is deliberate input for the charts: it puts an
 * empty month inside the series and not at its end. As a module constant the series keeps the same
 * identity across renders.
 */
const YEAR = sampleMonths([320, 410, 380, 520, 490, 610, 580, 740, 700, 820, 0, 910])
/**
 * Twelve numbers, as in YEAR, because the line chart gets the two series together as series and
 * prev. The money bars also read it by index, so it must not become shorter than the part of YEAR
 * taken there.
 */
const YEAR_BEFORE = sampleMonths([280, 300, 390, 410, 450, 470, 520, 500, 610, 600, 640, 700])

export function ChartsPart() {
  const say = useSay()
  const { lang } = useLanguage()
  // One text shared by the charts that take an empty prop, so their wording for missing data stays
  // the same.
  const empty = say('لا توجد بيانات بعد', 'No data yet')
  // The donut and the bar list both use these rows. The bar list gets a copy of the first row with
  // 48,123.75 in place of 48,000, which adds decimals there and leaves the donut's slice as it is.
  // The four values sum to 99,750, so the donut's centre figure of 12,399,750 is a separate sample
  // and not their total.
  const customers = [
    { name: say('شركة الأفق للمقاولات', 'Horizon Contracting'), value: 48_000 },
    { name: 'ACME Trading (KSA) Ltd.', value: 31_500 },
    {
      name: say('مؤسسة نور الصباح لتجارة المواد الغذائية والتغليف', 'Morning Light Food, Packaging and Wholesale Est.'),
      value: 12_250,
    },
    { name: say('أخرى', 'Other'), value: 8_000 },
  ]
  const stages = [
    { name: say('عملاء محتملون', 'Leads'), value: 240 },
    { name: say('عروض أسعار', 'Quotes'), value: 96 },
    { name: say('تفاوض', 'Negotiation'), value: 41 },
    { name: say('صفقات', 'Won'), value: 7 },
  ]
  const ages = [
    { name: say('غير مستحق', 'Not due'), value: 120_000 },
    { name: say('1–30 يوماً', '1–30 days'), value: 48_000 },
    { name: say('31–90 يوماً', '31–90 days'), value: 21_000 },
    { name: say('أكثر من 90', 'Over 90 days'), value: 9_000 },
  ]
  // Each text is split at plain commas with no space after them, so a space or an Arabic comma
  // would change the names. Both languages must give seven names, Sunday first, to line up with
  // the seven column values: Sunday 4, Tuesday 12, Thursday 0.
  const days = say('أحد,إثنين,ثلاثاء,أربعاء,خميس,جمعة,سبت', 'Sun,Mon,Tue,Wed,Thu,Fri,Sat').split(',')
  // In the money bars, slice(6) starts at the seventh month while at counts again from 0, so
  // YEAR[6] stands beside YEAR_BEFORE[0]; both values are multiplied by 100 before they are passed
  // on. The two gauges show opposite rules: 82 is past its goodAbove of 80, and 46 is not under
  // its goodBelow of 40. The last card passes an empty series, so the text for missing data has a
  // place to appear.
  return (
    <div className="grid gap-4 md:grid-cols-2 xl:grid-cols-3">
      <DashCard title={say('المبيعات الشهرية', 'Monthly sales')}>
        <BarChart series={YEAR} fmt={SAR} empty={empty} />
      </DashCard>
      <DashCard title={say('مقارنة بالسنة السابقة', 'Against the year before')}>
        <LineChart series={YEAR} prev={YEAR_BEFORE} fmt={SAR} empty={empty} />
      </DashCard>
      <DashCard title={say('توزيع المبيعات', 'Where sales come from')}>
        <DonutChart
          slices={customers}
          center={formatShort(12_399_750)}
          nameOf={name => name}
          fmt={formatRiyals}
          empty={empty}
        />
      </DashCard>
      <DashCard title={say('أكبر العملاء', 'Largest customers')}>
        <BarList
          rows={[{ ...customers[0], value: 48_123.75 }, ...customers.slice(1)]}
          fmt={formatRiyals}
          empty={empty}
        />
      </DashCard>
      <DashCard title={say('مسار المبيعات', 'Sales funnel')}>
        <Funnel stages={stages} empty={empty} />
      </DashCard>
      <DashCard title={say('أعمار الديون', 'Receivables by age')}>
        <StackedBar buckets={ages} fmt={formatRiyals} empty={empty} />
      </DashCard>
      <DashCard title={say('حسب اليوم', 'By weekday')}>
        <ColumnChart values={[4, 9, 12, 7, 0, 1, 3]} names={days} empty={empty} />
      </DashCard>
      <DashCard title={say('نسبة التحصيل', 'Collection')}>
        <div className="grid grid-cols-2 gap-4">
          <Gauge value={82} label={say('المحصّل', 'Collected')} sub={say('الهدف 80%', 'target 80%')} goodAbove={80} />
          <Gauge value={46} label={say('الديون المتأخرة', 'Late debt')} goodBelow={40} />
        </div>
        <PercentBar percent={73} more={say(' من الهدف', ' of the goal')} width="w-36" />
      </DashCard>
      <DashCard title={say('المبيعات والمشتريات', 'Sales and purchases')}>
        <div className="h-60">
          <MoneyBars
            periods={YEAR.slice(6).map(({ key, value }, at) => ({
              label: monthName(key, lang),
              amounts: [value * 100, YEAR_BEFORE[at].value * 100],
            }))}
            kinds={[
              { name: say('مبيعات', 'Sales'), colour: CHART_COLOURS[0] },
              { name: say('مشتريات', 'Purchases'), colour: CHART_COLOURS[3] },
            ]}
          />
        </div>
      </DashCard>
      <DashCard title={say('ديون تزيد وأخرى تنقص', 'A debt that grows, and one that shrinks')}>
        <p className="flex gap-8">
          <Sparkline data={[10, 14, 9, 16, 20]} />
          <Sparkline data={[20, 18, 19, 8, 3]} />
        </p>
      </DashCard>
      <DashCard title={say('بلا بيانات', 'Without data')}>
        <BarChart series={[]} empty={empty} />
      </DashCard>
    </div>
  )
}
