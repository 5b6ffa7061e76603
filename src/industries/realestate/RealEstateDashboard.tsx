import {
  Banknote,
  Building2,
  CalendarClock,
  ChartPie,
  DoorOpen,
  HandCoins,
  KeyRound,
  TriangleAlert,
} from 'lucide-react'
import { useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { FigureRecords } from '../../foundation/dashboard/FigureRecords'
import { KpiGrid, type KpiItem } from '../../foundation/dashboard/KpiGrid'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { leaseColumns, rentColumns, unitColumns } from './columns'
import type { RealEstateFigures } from './jsonColumns'
import { countedRent, countedUnits, currentLeases } from './realEstateSteps'
import { realEstateText } from './texts'

export function RealEstateDashboardTab({ openTab }: HubScreenProps) {
  const { figures, failed, retry } = useFigures('realestate_figures', {})
  if (figures) return <RealEstateDashboard figures={figures} onTab={openTab} />
  return failed ? <NotLoaded id="re-overview" onRetry={retry} /> : <ScreenLoading />
}

type Text = Parameters<typeof realEstateText>[1]

interface RealEstateDashboardProps {
  figures: RealEstateFigures
  /** Opens another tab, at what it is opened for. */
  onTab: (tab: string, focus?: string) => void
}

/** What stands empty, what is due, and who is late. */
export function RealEstateDashboard({ figures, onTab }: RealEstateDashboardProps) {
  const { lang } = useLanguage()
  const text = (key: Text) => realEstateText(lang, key)
  const { units, occupied, overdueCount, overdueList, expiring, expiringCount } = figures
  /** The figure whose records are shown. */
  const [behind, setBehind] = useState<Text>()
  const kpi = (label: Text, value: string, look: Pick<KpiItem, 'icon' | 'warn'>): KpiItem => ({
    id: label,
    label: text(label),
    value,
    onClick: () => setBehind(label),
    ...look,
  })

  return (
    <div data-testid="re-overview" className="grid grid-cols-1 gap-4">
      {figures.empty && (
        <Notice tone="info" testId="re-hint">
          {text('hint_flow')}
        </Notice>
      )}
      <KpiGrid
        items={[
          kpi('k_units', formatInt(units), { icon: Building2 }),
          kpi('k_occupied', formatInt(occupied), { icon: KeyRound }),
          kpi('k_vacant', formatInt(units - occupied), { icon: DoorOpen }),
          kpi('k_occupancy', `${units > 0 ? Math.round((occupied / units) * 100) : 0}%`, { icon: ChartPie }),
          kpi('k_monthly', SAR(figures.contractedMonthly), { icon: CalendarClock }),
          kpi('k_due', SAR(figures.dueMonthAmount), { icon: HandCoins }),
          kpi('k_overdue', SAR(figures.overdueAmount), { icon: TriangleAlert, warn: overdueCount > 0 }),
          kpi('k_collected', SAR(figures.collectedMonth), { icon: Banknote }),
        ]}
      />
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-2">
        <DashCard
          testId="re-overdue"
          title={text('overdue_list')}
          action={
            overdueCount > overdueList.length && (
              <button
                type="button"
                onClick={() => onTab('collect', 'overdue')}
                className={`${secondaryBtnCls} ${compactBtnCls}`}
              >
                {`${text('all')} (${formatInt(overdueCount)})`}
              </button>
            )
          }
        >
          <DataTable cols={overdueColumns(lang)} rows={overdueList} empty={text('none')} noSort />
        </DashCard>
        <DashCard testId="re-expiring" title={`${text('expiring')} (${formatInt(expiringCount)})`}>
          <DataTable cols={expiringColumns(lang)} rows={expiring} empty={text('none')} noSort />
        </DashCard>
      </div>
      {behind && <RecordsBehind figure={behind} onTab={onTab} onClose={() => setBehind(undefined)} />}
    </div>
  )
}

interface RecordsBehindProps {
  figure: Text
  onTab: (tab: string) => void
  onClose: () => void
}

/** The units, leases or instalments that a figure counts. */
function RecordsBehind({ figure, onTab, onClose }: RecordsBehindProps) {
  const { lang } = useLanguage()
  const dialog = (tab: string) => ({ title: realEstateText(lang, figure), onTab: () => onTab(tab), onClose })
  switch (figure) {
    case 'k_monthly':
      return <FigureRecords {...dialog('leases')} pages={currentLeases} list="current" columns={leaseColumns(lang)} />
    case 'k_due':
    case 'k_overdue':
    case 'k_collected': {
      const list = ({ k_due: 'month', k_overdue: 'overdue', k_collected: 'collected' } as const)[figure]
      return <FigureRecords {...dialog('collect')} pages={countedRent} list={list} columns={rentColumns(lang)} />
    }
    default: {
      const list = figure === 'k_occupied' ? 'occupied' : figure === 'k_vacant' ? 'vacant' : 'units'
      return <FigureRecords {...dialog('props')} pages={countedUnits} list={list} columns={unitColumns(lang)} />
    }
  }
}

const overdueColumns = (lang: Lang): ReportColumn<RealEstateFigures['overdueList'][number]>[] => [
  { key: 'renter_name', label: realEstateText(lang, 'renter'), strong: true, card: 'name' },
  { key: 'unit_label', label: realEstateText(lang, 'unit') },
  { key: 'due_date', label: realEstateText(lang, 'due_date'), type: 'date', ltr: true },
  { key: 'remaining', label: realEstateText(lang, 'left'), type: 'money', card: 'figure' },
]

const expiringColumns = (lang: Lang): ReportColumn<RealEstateFigures['expiring'][number]>[] => [
  { key: 'unit_label', label: realEstateText(lang, 'unit'), strong: true, card: 'name' },
  { key: 'renter_name', label: realEstateText(lang, 'renter') },
  { key: 'end_date', label: realEstateText(lang, 'end'), type: 'date', ltr: true },
]
