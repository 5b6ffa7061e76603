import { Banknote, CalendarCheck, CalendarDays, CheckCheck, DoorOpen, UserX } from 'lucide-react'
import { useMemo } from 'react'
import type { Appointment } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { KpiGrid } from '../../foundation/dashboard/KpiGrid'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { statusColumn } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import { APPOINTMENT_MOVES, clinicText } from './texts'
import { clinicDayFigures } from './visits'

export function ClinicOverviewTab({ openTab }: HubScreenProps) {
  const day = useFigures('clinic_day', { p_day: todayISO() })
  const { figures: empty } = useFigures('clinic_empty', {})
  if (day.figures) return <ClinicOverview day={day.figures} empty={Boolean(empty)} onTab={openTab} />
  return day.failed ? <NotLoaded id="clinic-overview" onRetry={day.retry} /> : <ScreenLoading />
}

interface ClinicOverviewProps {
  /** Today's appointments, by their time. */
  day: Appointment[]
  /** Neither patients nor appointments are there yet. */
  empty: boolean
  onTab: (tab: string) => void
}

/** The clinic's day: who is still to come, who is here, and what it earned. */
export function ClinicOverview({ day, empty, onTab }: ClinicOverviewProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof clinicText>[1]) => clinicText(lang, key)
  const columns = useMemo(() => visitColumns(lang), [lang])
  const figures = useMemo(() => clinicDayFigures(day), [day])
  const detail = (title: string, rows: Appointment[]) => ({ title, rows, cols: columns, onRow: () => onTab('appts') })
  const count = (key: 'total' | 'booked' | 'arrived' | 'completed' | 'noShow', title: string) => ({
    id: key,
    label: title,
    value: formatInt(figures[key].length),
    detail: detail(title, figures[key]),
  })

  return (
    <div data-testid="clinic-overview" className="grid grid-cols-1 gap-4">
      {empty && (
        <Notice tone="info" testId="clinic-hint">
          {text('hint_flow')}
        </Notice>
      )}
      <KpiGrid
        items={[
          { icon: CalendarDays, ...count('total', text('k_today')) },
          { icon: CalendarCheck, ...count('booked', text('k_booked')) },
          { icon: DoorOpen, ...count('arrived', text('k_arrived')) },
          { icon: CheckCheck, ...count('completed', text('k_done')) },
          { icon: UserX, ...count('noShow', text('k_noshow')), warn: figures.noShow.length > 0 },
          {
            id: 'revenue',
            icon: Banknote,
            label: text('k_revenue'),
            value: SAR(figures.revenue),
            detail: detail(text('k_revenue'), figures.completed),
          },
        ]}
      />
      <div className="grid grid-cols-1 gap-4 xl:grid-cols-[2fr_1fr]">
        <DashCard testId="clinic-agenda" title={text('agenda')}>
          <DataTable cols={columns} rows={figures.agenda} empty={text('none')} noSort />
        </DashCard>
        <DashCard title={text('by_doctor')}>
          <DataTable cols={doctorColumns(lang)} rows={figures.byDoctor} empty={text('none')} noSort />
        </DashCard>
      </div>
    </div>
  )
}

const visitColumns = (lang: Lang): ReportColumn<Appointment>[] => [
  { key: 'start_time', label: clinicText(lang, 'time'), ltr: true, strong: true },
  { key: 'patient_name', label: clinicText(lang, 'patient'), card: 'name' },
  { key: 'doctor_name', label: clinicText(lang, 'doctor') },
  { key: 'service_name', label: clinicText(lang, 'service') },
  { ...statusColumn(APPOINTMENT_MOVES, lang), card: 'plain' },
]

const doctorColumns = (lang: Lang): ReportColumn<{ name: string; count: number }>[] => [
  { key: 'name', label: clinicText(lang, 'doctor'), strong: true },
  { key: 'count', label: clinicText(lang, 'appointments'), type: 'num' },
]
