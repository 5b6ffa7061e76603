/*
 * Loads the violations, catalog, settings and regulation tables once and hands them to whichever
 * of four sections is selected, and to the dialogs laid over them. Pending violations come from a
 * table source of their own, while the totals come from a server figure call that also brings
 * further violations to judge the pending ones against. Changes to violations go through one set
 * of actions built over the pending table; these are given a callback that has the log and the
 * figures read again. The section, the open dialogs and the record under view are state held here,
 * so the children report clicks back through callbacks.
 */
import { useCallback, useMemo, useReducer, useState } from 'react'
import type { ViolationRecord } from '../../foundation/backend/schema'
import { useCompanySettings, useKeptTable, useSharedTable } from '../../foundation/backend/sharedTables'
import { createTableSource } from '../../foundation/backend/tableSource'
import { useFigures } from '../../foundation/backend/useFigures'
import { useOptionalTenantTable, useTableExists } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { confirmDiscard } from '../../foundation/forms/unsavedGuard'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { TabBar } from '../../foundation/kit/screens/TabBar'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { printHtmlWindow } from '../../foundation/paper/printWindow'
import { canMove } from '../../foundation/records/statuses'
import { addMonths, todayISO } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { formatInt, SAR } from '../../foundation/text/numbers'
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
import { ViolationsBehind } from './ViolationsBehind'
import { ViolationsLog } from './ViolationsLog'
import { violationActions } from './violationActions'
import { canDecideViolation, isOwnViolation, itemTitle, VIOLATION_STATUSES, type Viewer } from './violationRecords'

/** What waits for a decision. The others pile up with the years, and come in pages. */
const pendingTable = createTableSource('hr_violations', {
  requirePhase: 't:hr_violations',
  where: { status: 'pending' },
})

/**
 * Named in the notice shown when the violations table does not exist, so the reader learns which
 * file it belongs to.
 */
const SQL_DISCIPLINE = '20261027100000_hr_discipline.sql'
/**
 * The order here is the order of the tabs. A key also finds its renderer in `shown` and its label
 * as `section_<key>`, so a new section needs both.
 */
const SECTIONS = ['inbox', 'log', 'catalog', 'regulation'] as const
type Section = (typeof SECTIONS)[number]

/** Which violations each figure counts. */
const COUNTED = {
  pending: ['pending'],
  approved: ['approved'],
  fined: ['approved', 'settled'],
} satisfies Record<string, ViolationRecord['status'][]>
/**
 * A figure's key picks its statuses in COUNTED, and also forms its label `kpi_<key>` and its test
 * id.
 */
type Figure = keyof typeof COUNTED

/** The month up to today. */
const lastMonth = (today: string): Range => ({ from: addMonths(today, -1) ?? today, to: today })

/** The company's regulation: what is forbidden, who broke it, and what that costs. */
export function DisciplineTab() {
  const { lang } = useLanguage()
  const { isAdmin, access, acting, actorName } = useWorkspace()
  const exists = useTableExists('hr_violations')
  const vio = useKeptTable(pendingTable)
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
  const [open, setOpen] = useState<ViolationRecord>()
  const [behind, setBehind] = useState<Figure>()
  // The initialiser runs on the first render alone, so a later render does not undo a range the
  // user picked. Range and ticks live here rather than in the suggestions dialog, so closing it
  // does not lose them while the tab stays mounted.
  const [range, setRange] = useState(() => lastMonth(today))
  const [unticked, setUnticked] = useState<ReadonlySet<string>>(new Set())

  // Filters by status again although the source asked for pending rows, so a row whose status is
  // changed in memory leaves the inbox and its badge count at once.
  const pending = useMemo(() => vio.rows.filter(({ status }) => status === 'pending'), [vio.rows])
  // Parameters are passed only once the table is known to exist; until then the hook gets null.
  const { figures, retry: sumAgain } = useFigures('discipline_figures', exists ? {} : null)
  const beside = figures?.beside
  // The settings table is read as a single row. With no row this is undefined, and
  // withDisciplineDefaults is given that instead.
  const stored = cfg.rows.at(0)
  // The penalty checks compare a record with others, so the pending rows are joined with those the
  // figures call returned beside them. Until that call answers, the list holds the pending rows
  // alone and the checks run on fewer records; the memo is rebuilt when they arrive.
  const context = useMemo(
    () => ({ violations: [...pending, ...(beside ?? [])], settings: withDisciplineDefaults(stored), today }),
    [pending, beside, stored, today],
  )
  const viewer = useMemo(
    (): Viewer => ({ isOwner: isAdmin, approvalDepts: access.approvals, viewerId: acting?.id, supervisors }),
    [isAdmin, access.approvals, acting?.id, supervisors],
  )
  // Admins and holders of the 'hr' approval may edit the catalog and the regulation. Deciding a
  // violation is a separate question, answered from `viewer`.
  const canEdit = isAdmin || access.approvals.includes('hr')
  // The tab's own name tells of them too.
  const { retry: countAgain } = useFigures('hr_waiting', canEdit ? {} : null)
  // A bare counter handed to the log, which reads its own rows. Raising it changes a prop, and
  // that is how the log learns that its rows are out of date.
  const [version, readAgain] = useReducer((count: number) => count + 1, 0)
  // The log, the figures and the waiting count are three separate readings, so a change has to
  // refresh all three or they would disagree. The callback is memoised because `actions` depends
  // on it.
  const onChanged = useCallback(() => {
    readAgain()
    sumAgain()
    countAgain()
  }, [sumAgain, countAgain])
  const actions = useMemo(
    () => violationActions(vio, { actor: actorName, lang, onChanged }),
    [vio, actorName, lang, onChanged],
  )

  const byId = useMemo(() => new Map(employees.map(employee => [employee.id, employee])), [employees])
  const items = useMemo(() => new Map(cat.rows.map(item => [item.id, item])), [cat.rows])
  const nameOf = useCallback((id: string) => byId.get(id)?.name ?? '', [byId])
  // In English the title is looked up in the catalog by id; in Arabic, or when the item is no
  // longer found, the words stored on the record are used. A record without a catalog id looks up
  // '' and falls back the same way when nothing matches.
  const titleOf = useCallback(
    ({ catalog_id, code, title }: ViolationRecord) => {
      // Records keep the Arabic words.
      const item = lang === 'en' ? items.get(catalog_id ?? '') : undefined
      return `${ltr(code ?? '')} ${apart(item ? itemTitle(item, lang) : (title ?? ''))}`
    },
    [items, lang],
  )

  // Compared with false on purpose: a value that is not yet known lets the tab render instead of
  // flashing the notice. The return stands below the hooks because React needs them called in the
  // same order on each render.
  if (exists === false) {
    return (
      <Notice missing tone="warn" testId="disc-missing">
        {fillTemplate(disciplineText(lang, 'missing'), { file: ltr(SQL_DISCIPLINE) })}
      </Notice>
    )
  }

  // The repeat window comes from the current settings, so a reprint after a change to them shows
  // the new number of days.
  const printNotice = (record: ViolationRecord) =>
    printHtmlWindow(
      PenaltyNotice(record, byId.get(record.employee_id), company ?? {}, lang, {
        titleOf,
        windowDays: context.settings.repeat_window_days,
      }),
    )
  const printSheet = (id: string, own: readonly ViolationRecord[]) =>
    printHtmlWindow(PenaltiesSheet(byId.get(id), own, company ?? {}, lang, titleOf))
  // Nobody cancels a violation of their own, and the status table must allow the move. Beyond
  // that, a pending record may be cancelled by anyone else who sees the log, while an approved one
  // also needs a viewer who could have decided it.
  const mayCancel = (record: ViolationRecord) =>
    !isOwnViolation(record, viewer) &&
    canMove(VIOLATION_STATUSES, record.status, 'cancelled') &&
    (record.status === 'pending' || canDecideViolation(record, viewer))

  // A dash stands in until the figures arrive, so that a number not yet loaded is not read as
  // zero.
  const figure = (key: Figure, value: string) => ({
    id: key,
    testId: `disc-kpi-${key}`,
    label: disciplineText(lang, `kpi_${key}`),
    value: figures ? value : '—',
    onClick: () => setBehind(key),
  })

  // A catalog that is still unknown counts as in force, which keeps the notice from appearing
  // during loading. Once it is known, one active item is enough: three inactive items, or none at
  // all, bring up the notice, and both dialogs receive it as `instead`.
  const isInForce = !cat.known || cat.rows.some(({ active }) => active)
  const notInForce = !isInForce && (
    <Notice
      tone="info"
      testId="disc-not-in-force"
      action={
        <button
          type="button"
          data-testid="disc-to-catalog"
          onClick={() => {
            // Both dialogs are closed before the section changes, since the notice can sit in
            // either and would otherwise stay open over the catalog.
            setRecording(false)
            setSuggesting(false)
            setSection('catalog')
          }}
          className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
        >
          {disciplineText(lang, 'section_catalog')}
        </button>
      }
    >
      {disciplineText(lang, 'not_in_force')}
    </Notice>
  )

  const state = listState(vio)
  // Functions rather than elements, so that only the selected section is built on a render.
  const shown = {
    inbox: () =>
      state.onRetry ? (
        <NotLoaded id="disc-inbox" onRetry={state.onRetry} />
      ) : (
        <PenaltyApprovals
          pending={pending}
          context={context}
          viewer={viewer}
          nameOf={nameOf}
          titleOf={titleOf}
          onDecide={actions.decide}
          onOpen={setOpen}
        />
      ),
    // Cancelling goes through the same `decide` action as approving and rejecting, with a list of
    // one. While suggestions are switched off in the settings, onSuggest is undefined.
    log: () => (
      <ViolationsLog
        version={version}
        employees={employees}
        nameOf={nameOf}
        titleOf={titleOf}
        mayCancel={mayCancel}
        onNew={() => setRecording(true)}
        onSuggest={context.settings.auto_suggest ? () => setSuggesting(true) : undefined}
        onOpen={setOpen}
        onPrintNotice={printNotice}
        onPrintSheet={printSheet}
        onCancel={record => actions.decide([record], { status: 'cancelled' })}
        onDelete={actions.remove}
      />
    ),
    catalog: () => <ViolationScheduleEditor cat={cat} cfg={cfg} canEdit={canEdit} />,
    regulation: () => (
      <RegulationDocsPanel
        docs={docs}
        acks={acks}
        employees={employees}
        today={today}
        canEdit={canEdit}
        actor={actorName}
      />
    ),
  }[section]

  // A tab change first asks confirmDiscard, and a refusal leaves the section as it was; a key
  // outside SECTIONS falls back to the inbox. The dialogs stand beside the section and not inside
  // it, so they can be opened from the inbox or the log and are not unmounted when the section
  // changes.
  return (
    <div data-testid="hr-discipline" className="grid grid-cols-1 gap-1.5">
      <PageHeading title={disciplineText(lang, 'heading')} subtitle={disciplineText(lang, 'heading_hint')} />
      <FigureRow
        items={[
          figure('pending', formatInt(figures?.pending)),
          figure('approved', formatInt(figures?.approved)),
          figure('fined', SAR(figures?.fined)),
        ]}
      />
      <TabBar
        label={disciplineText(lang, 'heading')}
        testId="disc-tab"
        tabs={SECTIONS.map(key => ({
          key,
          label: disciplineText(lang, `section_${key}`),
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
        employees={employees}
        context={context}
        actor={actorName}
        onSave={actions.record}
        instead={notInForce}
      />
      <AttendanceSuggestions
        open={suggesting}
        onClose={() => setSuggesting(false)}
        catalog={cat.rows}
        employees={employees}
        range={range}
        setRange={setRange}
        unticked={unticked}
        setUnticked={setUnticked}
        settings={context.settings}
        actor={actorName}
        onCreate={actions.recordAll}
        instead={notInForce}
      />
      <ViolationDetail
        record={open}
        onClose={() => setOpen(undefined)}
        context={context}
        viewer={viewer}
        nameOf={nameOf}
        titleOf={titleOf}
        onSave={actions.save}
        onDecide={actions.decide}
        onPrint={printNotice}
      />
      {behind && (
        <ViolationsBehind
          title={disciplineText(lang, `kpi_${behind}`)}
          statuses={COUNTED[behind]}
          nameOf={nameOf}
          onOpen={printNotice}
          onClose={() => setBehind(undefined)}
        />
      )}
    </div>
  )
}
