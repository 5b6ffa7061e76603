import { useDeferredValue, useMemo, useState } from 'react'
import { KpiTile } from '../../foundation/dashboard/KpiTile'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { CheckField } from '../../foundation/forms/CheckField'
import { Segments } from '../../foundation/kit/Segments'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { inputCls } from '../../foundation/kit/theme'
import { PeriodFields } from '../../foundation/lists/filters/PeriodFields'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { num, SAR } from '../../foundation/text/numbers'
import type { SupplierBalance } from '../jsonColumns'
import { type BalanceSide, filterSupplierBalances, sideOf, supplierBalanceTotals } from './supplierBalances'
import { useSupplierFigures } from './supplierFigures'
import { balancesText } from './texts'

const SIDES = ['all', 'owed', 'prepaid', 'zero'] as const
const NO_ROWS: SupplierBalance[] = []

const detailColumns = (lang: Lang): ReportColumn<SupplierBalance>[] => [
  { key: 'supplier', label: balancesText(lang, 'supplier'), strong: true },
  { key: 'closing', label: balancesText(lang, 'close'), type: 'money', total: 'sum' },
  { key: 'lastDate', label: balancesText(lang, 'last'), type: 'date', ltr: true },
]

const balanceColumns = (lang: Lang): ReportColumn<SupplierBalance>[] => [
  { key: 'supplier', label: balancesText(lang, 'supplier'), strong: true },
  { key: 'opening', label: balancesText(lang, 'open'), type: 'money', total: 'sum' },
  { key: 'debit', label: balancesText(lang, 'd'), type: 'money', total: 'sum' },
  { key: 'credit', label: balancesText(lang, 'c'), type: 'money', total: 'sum' },
  { key: 'closing', label: balancesText(lang, 'close'), type: 'money', total: 'sum', strong: true },
  { key: 'side', label: balancesText(lang, 'side'), text: row => balancesText(lang, sideOf(row)), card: 'plain' },
  { key: 'lastDate', label: balancesText(lang, 'last'), type: 'date', ltr: true },
]

/** The accounts of all suppliers over a period. */
export function SupplierBalancesPanel({ onOpen }: { onOpen: (account: string) => void }) {
  const { t, lang } = useLanguage()
  const text = (key: Parameters<typeof balancesText>[1]) => balancesText(lang, key)
  const [period, setPeriod] = useState(() => ({ from: '', to: todayISO() }))
  const [side, setSide] = useState<BalanceSide | 'all'>('all')
  const [q, setQ] = useState('')
  const [min, setMin] = useState('')
  const [hideEmpty, setHideEmpty] = useState(true)
  const sought = useDeferredValue(q)

  const { figures, failed, retry } = useSupplierFigures('supplier_balances', {
    p_from: period.from || null,
    p_to: period.to || null,
  })
  const rows = useMemo(
    () => filterSupplierBalances(figures ?? NO_ROWS, { side, q: sought, hideEmpty, min: num(min) }),
    [figures, side, sought, hideEmpty, min],
  )
  const { owed, prepaid, ...totals } = useMemo(() => supplierBalanceTotals(rows), [rows])
  const columns = useMemo(() => balanceColumns(lang), [lang])

  const tiles = [
    { key: 'n_owed', value: owed.length, behind: owed },
    { key: 't_owed', value: SAR(totals.owedTotal), behind: owed },
    { key: 'n_pre', value: prepaid.length, behind: prepaid },
    { key: 't_pre', value: SAR(Math.abs(totals.prepaidTotal)), behind: prepaid },
    { key: 'net', value: SAR(totals.closing), behind: rows },
  ] as const

  return (
    <section data-testid="supplier-balances" className="grid grid-cols-1 gap-3">
      <PageHeading title={text('title')} subtitle={text('sub')} />
      <div className="flex flex-wrap items-center gap-2 sm:gap-3">
        <PeriodFields id="supbal" period={period} onChange={setPeriod} />
        <Segments
          label={text('side')}
          options={SIDES.map(key => ({ key, label: text(key) }))}
          selected={side}
          onSelect={setSide}
          testId="supbal-side"
        />
        <SearchBox testId="supbal-search" value={q} onChange={setQ} placeholder={text('search')} />
        <AmountInput
          data-testid="supbal-min"
          aria-label={text('min')}
          placeholder={text('min')}
          value={min}
          onText={setMin}
          className={`${inputCls} w-40!`}
        />
        <CheckField testId="supbal-hide" label={text('hide')} checked={hideEmpty} onChange={setHideEmpty} />
      </div>
      {failed && !figures ? (
        <NotLoaded id="supbal" onRetry={retry} />
      ) : (
        <>
          <div className="grid grid-cols-2 gap-2 sm:gap-3 md:grid-cols-6 xl:grid-cols-5">
            {tiles.map(({ key, value, behind }, at) => (
              <KpiTile
                key={key}
                testId={`supbal-k-${key}`}
                label={text(key)}
                value={figures ? value : '—'}
                className={`${at < 2 ? 'md:max-xl:col-span-3' : 'md:max-xl:col-span-2'} ${at === 4 ? 'max-md:col-span-full' : ''}`}
                detail={{
                  title: text(key),
                  cols: detailColumns(lang),
                  rows: behind,
                  empty: text('empty'),
                  onRow: ({ account }: SupplierBalance) => onOpen(account),
                }}
              />
            ))}
          </div>
          <ReportTable
            id="supbal-table"
            title={text('title')}
            subtitle={text('sub')}
            exportName="supplier-balances"
            index
            pageSize={10}
            rowKey="account"
            columns={columns}
            rows={rows}
            period={period}
            filters={[
              [text('side'), side === 'all' ? '' : text(side)],
              [text('search'), q],
              [text('min'), min],
            ]}
            kpis={tiles.map(({ key, value }) => ({ label: text(key), value }))}
            empty={figures ? text('empty') : t('ss_loading')}
            onRowClick={({ account }) => onOpen(account)}
          />
          <p className="text-slate-600 text-xs leading-5">{text('note')}</p>
        </>
      )}
    </section>
  )
}
