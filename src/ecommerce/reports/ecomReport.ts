import type { DateRange } from '../../foundation/lists/filters/periods'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import type { ReportSection, ReportSpec } from '../../foundation/paper/reportSpec'
import { addDays, diffDays } from '../../foundation/text/dates'
import type { Lang } from '../../foundation/text/language'
import type { EcomReport } from '../jsonColumns'
import { ECOM_PAYMENT_METHODS } from '../statuses'
import { ECOM_REPORT_TEXTS } from './texts'

type Text = Parameters<typeof ECOM_REPORT_TEXTS>[1]

/** A payment method in words; one that nobody knows stays as it is, and an order can have none yet. */
export const methodName = (method: EcomReport['by_method'][number]['method'], lang: Lang): string =>
  method ? (ECOM_PAYMENT_METHODS[method]?.[lang] ?? method) : '—'

/** More days than these have no room in a chart for those before and after all sales. */
const WHOLE_PERIOD = 366

/** What was sold on each day of a period; an open end is that of the sales. */
export function everyDay(daily: EcomReport['daily'], { from, to }: DateRange): { day: string; value: number }[] {
  if (daily.length === 0) return []
  const sold = new Map(daily.map(({ day, total }) => [day, total]))
  const sales = [daily[0].day, daily[daily.length - 1].day]
  const period = [from || sales[0], to || sales[1]]
  const [first, last] = diffDays(period[0], period[1]) < WHOLE_PERIOD ? period : sales
  return Array.from({ length: diffDays(first, last) + 1 }, (_, at) => {
    const day = addDays(at, new Date(`${first}T12:00:00Z`))
    return { day, value: sold.get(day) ?? 0 }
  })
}

interface EcomReportHead {
  lang: Lang
  from: string
  to: string
  /** Empty where it is about all of them. */
  store: string
  nameOf: (store: string) => string
}

/** The figures of the online stores in a period, for paper and files. */
export function ecomReport(report: EcomReport, { lang, from, to, store, nameOf }: EcomReportHead): ReportSpec {
  const text = (key: Text) => ECOM_REPORT_TEXTS(lang, key)
  const money = <Key extends Text>(key: Key, label: Text = key) =>
    ({ key, label: text(label), type: 'money', total: 'sum' }) as const
  const orders = { key: 'orders', label: text('orders'), type: 'num', total: 'sum' } as const
  const total = { key: 'total', label: text('sum'), type: 'money', total: 'sum' } as const
  const section = <Row extends object>(title: Text, columns: ReportColumn<Row>[], rows: Row[]): ReportSection =>
    ({ title: text(title), columns, rows }) satisfies ReportSection<Row> as ReportSection
  return {
    title: text('title'),
    period: { from, to },
    filters: store ? [[text('one_store'), nameOf(store)]] : [],
    lang,
    settings: reportSettings(),
    sections: [
      section(
        'daily',
        [{ key: 'day', label: text('day'), ltr: true }, orders, money('net'), money('vat'), total],
        report.daily,
      ),
      section(
        'products',
        [
          { key: 'sku', label: text('sku'), ltr: true },
          { key: 'title', label: text('name') },
          { ...quantityColumn('qty', text('qty')), total: 'sum' },
          ...[money('net'), money('vat')],
        ],
        report.products,
      ),
      section(
        'by_store',
        [{ key: 'store_id', label: text('store'), text: one => nameOf(one.store_id) }, orders, money('net'), total],
        report.by_store,
      ),
      section(
        'by_method',
        [
          { key: 'method', label: text('method'), text: ({ method }) => methodName(method, lang) },
          ...[orders, total, money('fees')],
        ],
        report.by_method,
      ),
      section(
        'refunds',
        [
          { key: 'external_id', label: text('order'), ltr: true },
          money('amount'),
          { key: 'reason', label: text('reason') },
        ],
        report.refunds.list,
      ),
      section('customers', [{ key: 'name', label: text('customer') }, orders, total], report.customers),
    ],
  }
}
