import { Printer } from 'lucide-react'
import { useMemo } from 'react'
import type { PosEvent, PosShift } from '../../../foundation/backend/schema'
import { useCompanySettings } from '../../../foundation/backend/sharedTables'
import { useFigures } from '../../../foundation/backend/useFigures'
import { DashCard } from '../../../foundation/dashboard/DashCard'
import { RecordButton } from '../../../foundation/forms/RecordButton'
import { NotLoaded } from '../../../foundation/kit/screens/NotLoaded'
import { iconBtnCls } from '../../../foundation/kit/theme'
import type { ReportColumn } from '../../../foundation/lists/table/columns'
import { DataTable } from '../../../foundation/lists/table/DataTable'
import { type Lang, useLanguage } from '../../../foundation/text/language'
import { ltr } from '../../../foundation/text/ltr'
import { SAR } from '../../../foundation/text/numbers'
import { receiptMinute } from '../../offlineOutbox/receipt'
import { printShiftReport } from '../../shifts/shiftReport'
import type { ReportFilter } from './ReportFilters'
import { reportText } from './texts'

const NO_SHIFTS: PosShift[] = []

const REGISTER = { key: 'register_name', label: { ar: 'النقطة', en: 'Register' }, ltr: true } as const
const CASHIER = { key: 'cashier_name', label: { ar: 'الكاشير', en: 'Cashier' } } as const

/** What had been put in for refunds and was gone when the drawer was counted, as its cashier says. */
const TAKEN_OUT = {
  key: 'taken_out',
  label: { ar: 'أُضيف وأُخرج', en: 'Put in, taken out' },
  type: 'money',
  value: ({ taken_out }: PosShift) => taken_out || null,
} as const

/** What the cashier wrote when the shift was closed: mostly why the drawer lacked something. */
const NOTES = { key: 'notes', label: { ar: 'ملاحظات', en: 'Notes' } } as const

const shiftColumns = (
  lang: Lang,
  shifts: readonly PosShift[],
  print: (shift: PosShift) => void,
): ReportColumn<PosShift>[] => [
  { key: 'number', label: { ar: 'الوردية', en: 'Shift' }, ltr: true, card: 'name' },
  {
    key: 'closed_at',
    label: { ar: 'الإغلاق', en: 'Closed' },
    ltr: true,
    text: ({ closed_at }) => (closed_at ? receiptMinute(closed_at) : ''),
  },
  REGISTER,
  CASHIER,
  ...(shifts.some(TAKEN_OUT.value) ? [TAKEN_OUT] : []),
  { key: 'expected_cash', label: { ar: 'المتوقع في الدرج', en: 'Expected in drawer' }, type: 'money' },
  { key: 'counted_cash', label: { ar: 'المعدود', en: 'Counted' }, type: 'money' },
  {
    key: 'difference',
    label: { ar: 'الفرق', en: 'Difference' },
    type: 'money',
    strong: true,
    card: 'figure',
    value: ({ difference }) => difference,
    render: ({ difference }) => (
      <span className={difference ? 'text-rose-700' : 'text-emerald-700'}>{SAR(difference)}</span>
    ),
  },
  ...(shifts.some(({ notes }) => notes) ? [NOTES] : []),
  {
    key: 'print',
    label: '',
    sort: false,
    text: () => '',
    render: shift => (
      <RecordButton
        testId={`rep-shift-print-${shift.id}`}
        name={reportText(lang, 'print_shift')}
        onClick={() => print(shift)}
        look={iconBtnCls}
      >
        <Printer aria-hidden className="size-4" />
      </RecordButton>
    ),
  },
]

const eventColumns = (lang: Lang): ReportColumn<PosEvent>[] => [
  {
    key: 'created_at',
    label: { ar: 'الوقت', en: 'Time' },
    ltr: true,
    text: ({ created_at }) => receiptMinute(created_at),
  },
  {
    key: 'kind',
    label: { ar: 'العملية', en: 'What happened' },
    card: 'name',
    text: ({ kind, item_code, old_value, new_value }) =>
      kind === 'price_override'
        ? `${reportText(lang, kind)}: ${item_code} ${ltr(`${SAR(old_value)} → ${SAR(new_value)}`)}`
        : reportText(lang, 'drawer_manual'),
  },
  { key: 'reason', label: { ar: 'السبب', en: 'Reason' } },
  REGISTER,
  CASHIER,
]

/** What was counted when shifts were closed, and why prices were changed and drawers opened. */
export function TillDays({ from, to, branch, register }: Omit<ReportFilter, 'grouping'>) {
  const { t, lang } = useLanguage()
  const settings = useCompanySettings()
  const { figures, failed, retry } = useFigures('pos_till_days', {
    p_from: from,
    p_to: to,
    p_branch: branch || null,
    p_register: register || null,
  })
  const closed = figures?.shifts ?? NO_SHIFTS
  const shifts = useMemo(
    () => shiftColumns(lang, closed, shift => printShiftReport(shift, settings, lang)),
    [lang, closed, settings],
  )
  const events = useMemo(() => eventColumns(lang), [lang])
  if (failed) return <NotLoaded id="rep-shifts" onRetry={retry} />
  return (
    <>
      <DashCard testId="rep-shifts" title={reportText(lang, 'shifts')}>
        <DataTable cols={shifts} rows={closed} empty={figures ? reportText(lang, 'no_shifts') : t('ss_loading')} />
      </DashCard>
      <DashCard testId="rep-reasons" title={reportText(lang, 'reasons')}>
        <DataTable
          cols={events}
          rows={figures?.events ?? []}
          empty={figures ? reportText(lang, 'no_reasons') : t('ss_loading')}
        />
      </DashCard>
    </>
  )
}
