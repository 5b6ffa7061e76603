import { useMemo } from 'react'
import type { DepreciationRun, FixedAsset } from '../../foundation/backend/schema'
import { monthKey, OTHER } from '../../foundation/charts/series'
import { AlertList } from '../../foundation/dashboard/AlertList'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { DonutChart } from '../../foundation/dashboard/DonutChart'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import type { KpiDetail } from '../../foundation/dashboard/KpiDetailModal'
import { useFold } from '../../foundation/kit/useFold'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, formatRiyals, formatShort, SAR } from '../../foundation/text/numbers'
import { type AssetFigures, assetDashboardFigures } from './assetDashboardFigures'
import { fixedAssetText } from './texts'

interface FixedAssetsDashboardProps {
  assets: FixedAsset[]
  /** Null until it is known what is posted. */
  runs: Pick<DepreciationRun, 'asset_id' | 'period'>[] | null
  /** Leads to the register. */
  onOpen: () => void
  /** Leads to where a month is posted. */
  onOpenPosting: () => void
}

/** What the company's assets are worth today, and which of them need a look. */
export function FixedAssetsDashboard({ assets, runs, onOpen, onOpenPosting }: FixedAssetsDashboardProps) {
  const { lang } = useLanguage()
  const month = monthKey(todayISO())
  const figures = useMemo(() => assetDashboardFigures({ assets, runs: runs ?? [], month }), [assets, runs, month])
  const columns = useMemo(() => detailColumns(lang), [lang])
  const text = (key: Parameters<typeof fixedAssetText>[1], values?: Parameters<typeof fillTemplate>[1]) =>
    fillTemplate(fixedAssetText(lang, key), values)
  const { list, disposed, full, near } = figures
  const pending = runs ? figures.pending : 0

  const detail = (
    title: 'k_count' | 'k_cost' | 'k_nbv' | 'k_run',
    keys: (keyof typeof columns)[],
    rows = list,
  ): KpiDetail<AssetFigures> => ({
    title: text(title),
    cols: (['name', 'category', ...keys] as const).map(key => columns[key]),
    rows,
    onRow: onOpen,
  })
  const none = text('none')
  const [charts, toggleCharts] = useFold('charts_assets')

  return (
    <div data-testid="assets-dashboard" className="grid grid-cols-1 gap-2">
      <FigureRow
        charts={{ testId: 'assets-charts', open: charts, onToggle: toggleCharts }}
        items={[
          {
            id: 'fa-count',
            label: text('k_count'),
            value: formatInt(list.length),
            sub: disposed > 0 ? text('disp', { n: disposed }) : undefined,
            detail: detail('k_count', ['cost', 'nbv']),
          },
          {
            id: 'fa-cost',
            label: text('k_cost'),
            value: SAR(figures.cost),
            sub: text('accum', { v: formatRiyals(figures.accum) }),
            detail: detail('k_cost', ['cost', 'accum']),
          },
          {
            id: 'fa-nbv',
            label: text('k_nbv'),
            value: SAR(figures.nbv),
            detail: detail('k_nbv', ['cost', 'accum', 'nbv']),
          },
          {
            id: 'fa-run',
            label: text('k_run'),
            value: SAR(figures.monthly),
            ...(pending > 0 && { sub: text('pend', { n: pending }), warn: true }),
            detail: detail(
              'k_run',
              ['charge'],
              list.filter(({ charge }) => charge > 0),
            ),
          },
        ]}
      />
      {charts && (
        <>
          <div className="grid grid-cols-1 gap-4 lg:grid-cols-3">
            <DashCard title={text('byCat')}>
              <DonutChart
                slices={figures.byCategory}
                center={formatShort(figures.byCategory.reduce((sum, { value }) => sum + value, 0))}
                nameOf={name => (name === OTHER ? text('other') : name)}
                fmt={formatRiyals}
                empty={none}
              />
            </DashCard>
            <DashCard title={text('alerts')}>
              <AlertList
                items={[
                  [pending, text('a_run'), onOpenPosting],
                  [full.count, text('a_full'), onOpen],
                  [near.count, text('a_near'), onOpen],
                ]}
                empty={none}
              />
            </DashCard>
            <DashCard title={text('near')}>
              <DataTable cols={[columns.name, columns.left]} rows={near.first} empty={none} />
            </DashCard>
          </div>
          {full.count > 0 && (
            <DashCard title={text('full')}>
              <DataTable cols={[columns.name, columns.category, columns.left]} rows={full.first} empty={none} />
            </DashCard>
          )}
        </>
      )}
    </div>
  )
}

const detailColumns = (lang: Lang) => {
  const text = (key: Parameters<typeof fixedAssetText>[1]) => fixedAssetText(lang, key)
  const money = { type: 'money', total: 'sum' } as const
  return {
    name: { key: 'name', label: text('name'), strong: true },
    category: { key: 'category', label: text('cat') },
    cost: { key: 'cost', label: text('k_cost'), ...money },
    accum: { key: 'accum', label: text('accumulated'), ...money },
    nbv: { key: 'nbv', label: text('k_nbv'), ...money },
    charge: { key: 'charge', label: text('k_run'), ...money },
    left: { key: 'nbv', label: text('nbv'), type: 'money' },
  } satisfies Record<string, ReportColumn<AssetFigures>>
}
