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
import { useFigures } from '../../foundation/backend/useFigures'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { KpiGrid } from '../../foundation/dashboard/KpiGrid'
import type { HubScreenProps } from '../../foundation/kit/hub'
import { Notice } from '../../foundation/kit/Notice'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/ScreenLoading'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/columns'
import { DataTable } from '../../foundation/lists/DataTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import type { RealEstateFigures } from './jsonColumns'
import { realEstateText } from './texts'

export function RealEstateDashboardTab({ openTab }: HubScreenProps) {
  const { figures, failed, retry } = useFigures('realestate_figures', {})
  if (figures) return <RealEstateDashboard figures={figures} onTab={openTab} />
  return failed ? <NotLoaded id="re-overview" onRetry={retry} /> : <ScreenLoading />
}

interface RealEstateDashboardProps {
  figures: RealEstateFigures
  /** Opens another tab, at what it is opened for. */
  onTab: (tab: string, focus?: string) => void
}

/** What stands empty, what is due, and who is late. A click on a figure opens the list behind it. */
export function RealEstateDashboard({ figures, onTab }: RealEstateDashboardProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof realEstateText>[1]) => realEstateText(lang, key)
  const { units, occupied, overdueCount, overdueList, expiring, expiringCount } = figures
  const vacant = units - occupied

  return (
    <div data-testid="re-overview" className="grid grid-cols-1 gap-4">
      {figures.empty && (
        <Notice tone="info" testId="re-hint">
          {text('hint_flow')}
        </Notice>
      )}
      <KpiGrid
        items={[
          {
            ...{ id: 'units', icon: Building2, label: text('k_units'), value: formatInt(units) },
            onClick: () => onTab('props'),
          },
          {
            ...{ id: 'occupied', icon: KeyRound, label: text('k_occupied'), value: formatInt(occupied) },
            onClick: () => onTab('props'),
          },
          {
            ...{ id: 'vacant', icon: DoorOpen, label: text('k_vacant'), value: formatInt(vacant) },
            onClick: () => onTab('props', 'vacant'),
          },
          {
            ...{ id: 'occupancy', icon: ChartPie, label: text('k_occupancy') },
            value: `${units > 0 ? Math.round((occupied / units) * 100) : 0}%`,
            onClick: () => onTab('props', 'vacant'),
          },
          {
            ...{ id: 'monthly', icon: CalendarClock, label: text('k_monthly'), value: SAR(figures.contractedMonthly) },
            onClick: () => onTab('leases'),
          },
          {
            ...{ id: 'due', icon: HandCoins, label: text('k_due'), value: SAR(figures.dueMonthAmount) },
            onClick: () => onTab('collect', 'month'),
          },
          {
            ...{ id: 'overdue', icon: TriangleAlert, label: text('k_overdue'), value: SAR(figures.overdueAmount) },
            ...{ warn: overdueCount > 0, onClick: () => onTab('collect', 'overdue') },
          },
          {
            ...{ id: 'collected', icon: Banknote, label: text('k_collected'), value: SAR(figures.collectedMonth) },
            onClick: () => onTab('collect', 'paid'),
          },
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
    </div>
  )
}

const overdueColumns = (lang: Lang): ReportColumn<RealEstateFigures['overdueList'][number]>[] => [
  { key: 'renter_name', label: realEstateText(lang, 'renter'), strong: true, card: 'name' },
  { key: 'unit_label', label: realEstateText(lang, 'unit') },
  { key: 'due_date', label: realEstateText(lang, 'due_date'), ltr: true },
  { key: 'remaining', label: realEstateText(lang, 'left'), type: 'money', card: 'figure' },
]

const expiringColumns = (lang: Lang): ReportColumn<RealEstateFigures['expiring'][number]>[] => [
  { key: 'unit_label', label: realEstateText(lang, 'unit'), strong: true, card: 'name' },
  { key: 'renter_name', label: realEstateText(lang, 'renter') },
  { key: 'end_date', label: realEstateText(lang, 'end'), ltr: true },
]
