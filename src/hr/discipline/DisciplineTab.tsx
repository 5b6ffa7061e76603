import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import type { ViolationRecord } from '../../foundation/backend/schema'
import { useCompanySettings, useKeptTable, useSharedTable } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import { useFigures } from '../../foundation/backend/useFigures'
import { useOptionalTenantTable, useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import type { KpiDetail } from '../../foundation/dashboard/KpiDetailModal'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Notice } from '../../foundation/kit/Notice'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { PageHeading } from '../../foundation/kit/PageHeading'
import { TabBar } from '../../foundation/kit/TabBar'
import type { ReportColumn } from '../../foundation/lists/columns'
import { printHtmlWindow } from '../../foundation/paper/printWindow'
import { riyadhDate, todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { formatInt, num, SAR } from '../../foundation/text/numbers'
import { useWorkspace } from '../../foundation/workspace'
import { AttendanceSuggestions, type Range } from './AttendanceSuggestions'
import { PenaltyApprovals } from './PenaltyApprovals'
import { PenaltiesSheet, PenaltyNotice } from './penaltyPapers'
import { withDisciplineDefaults } from './penaltyRules'
import { RegulationDocsPanel } from './RegulationDocsPanel'
import { disciplineText } from './texts'
import { ViolationDetail } from './ViolationDetail'
import { ViolationForm } from './ViolationForm'
import { ViolationScheduleEditor } from './ViolationScheduleEditor'
import { ViolationsLog } from './ViolationsLog'
import { violationActions } from './violationActions'
import {
  canDecideViolation,
  disciplineSummary,
  isOwnViolation,
  itemTitle,
  VIOLATION_STATUSES,
  type Viewer,
} from './violationRecords'

/** Kept from one visit to the next: a large employer has tens of thousands. */
const violationTable = createTableSource('hr_violations', { requirePhase: 't:hr_violations' })

const SQL_DISCIPLINE = '20261027100000_hr_discipline.sql'
const SECTIONS = ['inbox', 'log', 'catalog', 'regulation'] as const
type Section = (typeof SECTIONS)[number]

/** The month up to today. */
function lastMonth(today: string): Range {
  const from = new Date(today)
  from.setUTCMonth(from.getUTCMonth() - 1)
  return { from: from.toISOString().slice(0, 10), to: today }
}

/** The company's regulation: what is forbidden, who broke it, and what that costs. */
export function DisciplineTab() {
  const { lang } = useLanguage()
  const { isAdmin, access, acting, actorName } = useWorkspace()
  const exists = useTableExists('hr_violations')
  const vio = useKeptTable(violationTable)
  const cat = useOptionalTenantTable('hr_violation_catalog', { orderBy: 'sort', ascending: true })
  const cfg = useOptionalTenantTable('hr_discipline_settings')
  const docs = useOptionalTenantTable('hr_regulation_docs')
  const acks = useOptionalTenantTable('hr_regulation_acks')
  const { rows: supervisors } = useOptionalTenantTable('mobile_supervisors')
  const { rows: employees } = useSharedTable('employees')
  const company = useCompanySettings()
  const today = todayISO()

  const [section, setSection] = useState<Section>('inbox')
  const [recording, setRecording] = useState(false)
  const [suggesting, setSuggesting] = useState(false)
  const [openId, setOpenId] = useState<string>()
  const [range, setRange] = useState(() => lastMonth(today))
  const [unticked, setUnticked] = useState<ReadonlySet<string>>(new Set())

  const violations = vio.rows
  const stored = cfg.rows.at(0)
  const context = useMemo(
    () => ({ violations, settings: withDisciplineDefaults(stored), today }),
    [violations, stored, today],
  )
  const viewer = useMemo(
    (): Viewer => ({ isOwner: isAdmin, approvalDepts: access.approvals, viewerId: acting?.id, supervisors }),
    [isAdmin, access.approvals, acting?.id, supervisors],
  )
  const canEdit = isAdmin || access.approvals.includes('hr')
  const actions = useMemo(() => violationActions(vio, actorName, lang), [vio, actorName, lang])

  // The tab's own name tells of them too.
  const { retry: countAgain } = useFigures('hr_waiting', canEdit ? {} : null)
  const pending = useMemo(() => violations.filter(({ status }) => status === 'pending'), [violations])
  const waiting = pending.length
  const counted = useRef<number>(undefined)
  useEffect(() => {
    if (counted.current !== undefined && counted.current !== waiting) countAgain()
    counted.current = vio.loading ? undefined : waiting
  }, [waiting, vio.loading, countAgain])

  const byId = useMemo(() => new Map(employees.map(employee => [employee.id, employee])), [employees])
  const items = useMemo(() => new Map(cat.rows.map(item => [item.id, item])), [cat.rows])
  const nameOf = useCallback((id: string) => byId.get(id)?.name ?? '', [byId])
  const titleOf = useCallback(
    ({ catalog_id, code, title }: ViolationRecord) => {
      // Records keep the Arabic words.
      const item = lang === 'en' ? items.get(catalog_id ?? '') : undefined
      return `${ltr(code ?? '')} ${item ? itemTitle(item, lang) : (title ?? '')}`
    },
    [items, lang],
  )

  if (exists === false) {
    return (
      <Notice tone="warn" testId="disc-missing">
        {fillTemplate(disciplineText(lang, 'missing'), { file: ltr(SQL_DISCIPLINE) })}
      </Notice>
    )
  }

  const printNotice = (record: ViolationRecord) =>
    printHtmlWindow(
      PenaltyNotice(record, byId.get(record.employee_id), company ?? {}, lang, {
        ...{ titleOf, windowDays: context.settings.repeat_window_days },
      }),
    )
  const printSheet = (id: string) => {
    const own = violations.filter(({ employee_id }) => employee_id === id)
    printHtmlWindow(PenaltiesSheet(byId.get(id), own, company ?? {}, lang, titleOf))
  }
  const mayCancel = (record: ViolationRecord) =>
    !isOwnViolation(record, viewer) &&
    (record.status === 'pending' || (record.status === 'approved' && canDecideViolation(record, viewer)))

  const summary = disciplineSummary(violations)
  const figure = (key: 'pending' | 'approved' | 'fined', value: string, ...statuses: ViolationRecord['status'][]) => {
    const label = disciplineText(lang, `kpi_${key}`)
    const detail: KpiDetail<ViolationRecord> = {
      ...{ title: label, cols: detailColumns(lang, nameOf), onRow: printNotice },
      rows: violations.filter(({ status }) => statuses.includes(status)),
    }
    return { id: key, testId: `disc-kpi-${key}`, label, value, detail }
  }

  const state = listState(vio)
  const open = violations.find(({ id }) => id === openId)
  const shown = {
    inbox: () =>
      state.onRetry ? (
        <NotLoaded id="disc-inbox" onRetry={state.onRetry} />
      ) : (
        <PenaltyApprovals
          {...{ pending, context, viewer, nameOf, titleOf }}
          onDecide={actions.decide}
          onOpen={({ id }) => setOpenId(id)}
        />
      ),
    log: () => (
      <ViolationsLog
        {...{ rows: violations, state, employees, nameOf, titleOf, mayCancel }}
        onNew={() => setRecording(true)}
        onSuggest={context.settings.auto_suggest ? () => setSuggesting(true) : undefined}
        onOpen={({ id }) => setOpenId(id)}
        onPrintNotice={printNotice}
        onPrintSheet={printSheet}
        onCancel={record => actions.decide([record], { status: 'cancelled' })}
        onDelete={actions.remove}
      />
    ),
    catalog: () => <ViolationScheduleEditor cat={cat} cfg={cfg} canEdit={canEdit} />,
    regulation: () => <RegulationDocsPanel {...{ docs, acks, employees, today, canEdit }} actor={actorName} />,
  }[section]

  return (
    <div data-testid="hr-discipline" className="grid grid-cols-1 gap-1.5">
      <PageHeading title={disciplineText(lang, 'heading')} subtitle={disciplineText(lang, 'heading_hint')} />
      <FigureRow
        items={[
          figure('pending', formatInt(summary.pending), 'pending'),
          figure('approved', formatInt(summary.approvedUnsettled), 'approved'),
          figure('fined', SAR(summary.fined), 'approved', 'settled'),
        ]}
      />
      <TabBar
        label={disciplineText(lang, 'heading')}
        testId="disc-tab"
        tabs={SECTIONS.map(key => ({
          ...{ key, label: disciplineText(lang, `section_${key}`) },
          badge: key === 'inbox' ? pending.length : 0,
        }))}
        selected={section}
        onSelect={key => confirmDiscard() && setSection(SECTIONS.find(known => known === key) ?? 'inbox')}
      />
      {shown()}
      <ViolationForm
        open={recording}
        onClose={() => setRecording(false)}
        catalog={cat.rows}
        {...{ employees, context }}
        actor={actorName}
        onSave={actions.record}
      />
      <AttendanceSuggestions
        open={suggesting}
        onClose={() => setSuggesting(false)}
        catalog={cat.rows}
        {...{ employees, context, range, setRange, unticked, setUnticked }}
        actor={actorName}
        onCreate={actions.recordAll}
      />
      <ViolationDetail
        record={open}
        onClose={() => setOpenId(undefined)}
        {...{ context, viewer, nameOf, titleOf }}
        onSave={actions.save}
        onDecide={actions.decide}
        onPrint={printNotice}
      />
    </div>
  )
}

const detailColumns = (lang: Lang, nameOf: (id: string) => string): ReportColumn<ViolationRecord>[] => [
  {
    ...{ key: 'employee_id', label: disciplineText(lang, 'employee') },
    text: ({ employee_id, employee_name }) => nameOf(employee_id) || employee_name || employee_id,
  },
  {
    ...{ key: 'occurred_on', label: disciplineText(lang, 'date'), ltr: true },
    text: ({ occurred_on, created_at }) => occurred_on || riyadhDate(created_at),
  },
  {
    ...{ key: 'status', label: disciplineText(lang, 'status') },
    text: ({ status }) => VIOLATION_STATUSES[status][lang],
  },
  { key: 'amount', label: disciplineText(lang, 'deduction'), type: 'money', value: ({ amount }) => num(amount) },
]
