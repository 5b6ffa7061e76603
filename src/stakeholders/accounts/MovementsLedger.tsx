import { useMemo, useRef, useState } from 'react'
import type { StakeholderMovement } from '../../foundation/backend/schema'
import { pagesOf, readServerPages } from '../../foundation/backend/serverPages'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FindInput, findAmong } from '../../foundation/forms/FindInput'
import { StepButton } from '../../foundation/forms/StepButton'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { PagedList } from '../../foundation/lists/pages/PagedList'
import type { ListQuestion } from '../../foundation/lists/pages/useRegisterPages'
import { useRereadLists } from '../../foundation/lists/pages/useRereadLists'
import { reportSettings } from '../../foundation/lists/report/reportSettings'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { printWhenReady } from '../../foundation/paper/printWhenReady'
import { reportSpecHtml } from '../../foundation/paper/reportHtml'
import type { ReportSpec } from '../../foundation/paper/reportSpec'
import { StatusBadge } from '../../foundation/records/statuses'
import { downloadReportXlsx } from '../../foundation/sheets/styledWorkbook'
import { useStore } from '../../foundation/store'
import { fillCounts } from '../../foundation/text/fillCounts'
import { type Bilingual, type Lang, useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { formatInt } from '../../foundation/text/numbers'
import { useWorkspace } from '../../foundation/workspace'
import { withdrawalsSpec } from '../reports/statements'
import { useAccounts, useCanEdit, useParties, useRules } from '../stakeholderTables'
import { partnerText } from '../texts'
import { MOVEMENT_KINDS, MOVEMENT_STATUSES, movementName } from '../vocabulary'
import { decideMovement, postMissing, postMovement, takeBackMovement } from './posting'
import { StakeholderMovementDialog } from './StakeholderMovementDialog'

const ANY = { party: '', kind: '', status: '' }
/** The kinds of movements, those first that are looked for most. */
const SOUGHT_KINDS = [
  ...(['contribution', 'withdrawal', 'profit_share', 'expense_paid', 'expense_charged'] as const),
  ...(['loan', 'repayment', 'adjustment'] as const),
]
const NOTHING_SOUGHT: ListQuestion = { p_q: null, p_sort: null, p_dir: 'asc' }

/** The movements of all accounts, and what waits for a decision or for the books. */
export function MovementsLedger({ focus }: HubScreenProps) {
  const { t, lang } = useLanguage()
  const { actorName } = useWorkspace()
  const canEdit = useCanEdit()
  const rules = useRules()
  const hasJournal = useStore(tenantContext, ({ p5a }) => p5a === true)
  const { rows: parties } = useParties()
  const { figures: accounts, retry } = useAccounts()
  const [filter, setFilter] = useState({ ...ANY, party: focus })
  const [adding, setAdding] = useState(false)
  const [busy, setBusy] = useState(false)
  const { version, take: takeStep } = useRereadLists()
  const text = (key: Parameters<typeof partnerText>[1], values = {}) => fillCounts(partnerText(lang, key), values)

  // The report holds what the list was last asked for.
  const sought = useRef<ListQuestion>(NOTHING_SOUGHT)
  const pages = useMemo(
    () =>
      movementPages(filter, question => {
        sought.current = question
      }),
    [filter],
  )
  const names = useMemo(() => new Map(parties.map(({ id, name }) => [id, name])), [parties])
  const find = useMemo(() => findAmong(parties.map(({ id, name }) => ({ value: id, label: name }))), [parties])
  const nameOf = useMemo(() => (id: string | null) => (id && names.get(id)) || '—', [names])
  const columns = useMemo(() => movementColumns(nameOf, lang), [nameOf, lang])
  const waiting = accounts?.reduce((sum, account) => sum + account.waiting, 0) ?? 0
  const unbooked = accounts?.reduce((sum, account) => sum + account.unbooked, 0) ?? 0

  /** Does one thing at a time, and shows what came of it. */
  async function take(step: () => Promise<unknown>) {
    if (busy) return
    setBusy(true)
    await takeStep(step())
    setBusy(false)
    retry()
  }
  const book = async (movement: StakeholderMovement) =>
    movement.status === 'posted' && rules.auto_post && (await postMovement(movement, rules, t))
  const decide = ({ id }: StakeholderMovement, approve: boolean) =>
    take(async () => {
      const decided = await decideMovement(id, approve, actorName)
      if (decided) await book(decided)
    })

  async function withdrawals() {
    const question = sought.current
    const filters: ReportSpec['filters'] = [
      [text('stakeholder'), names.get(filter.party)],
      [text('search'), question.p_q],
    ]
    const rows = await readWithdrawals(filter, question)
    return withdrawalsSpec({ rows, nameOf, filters }, { lang, settings: reportSettings() })
  }
  const reportButton = (testId: string, label: string, run: () => unknown) => (
    <button type="button" data-testid={testId} onClick={run} className={secondaryBtnCls}>
      {label}
    </button>
  )

  const canTakeBack = ({ status, takes_back, taken_back_by }: StakeholderMovement) =>
    canEdit && status === 'posted' && !takes_back && !taken_back_by
  const isPending = ({ status }: StakeholderMovement) => canEdit && status === 'pending'
  const select = (key: 'kind' | 'status', all: string, choices: Record<string, Bilingual>) => (
    <ChoiceSelect
      data-testid={`stk-ledger-${key}`}
      aria-label={all}
      choices={{ '': all, ...choices }}
      value={filter[key]}
      onChoose={value => setFilter({ ...filter, [key]: value })}
      className={`${inputCls} w-auto! min-w-0 max-w-44`}
    />
  )

  return (
    <>
      <PagedList<StakeholderMovement>
        id="stk-ledger"
        title={text('movements')}
        pages={pages}
        version={version}
        columns={columns}
        empty={text('no_movements')}
        newLabel={text('new_movement')}
        onNew={() => setAdding(true)}
        actions={[
          {
            key: 'approve',
            label: text('approve'),
            show: isPending,
            disabled: () => busy,
            onClick: movement => decide(movement, true),
          },
          {
            key: 'reject',
            label: text('reject'),
            show: isPending,
            disabled: () => busy,
            onClick: movement => decide(movement, false),
          },
          {
            key: 'takeback',
            label: text('take_back'),
            asks: text('take_back_asks'),
            more: true,
            show: canTakeBack,
            disabled: () => busy,
            onClick: ({ id }) => take(() => takeBackMovement(id)),
          },
        ]}
        notices={
          <>
            {waiting > 0 && (
              <Notice tone="warn" testId="stk-ledger-waiting">
                {text('waiting', { n: formatInt(waiting) })}
              </Notice>
            )}
            {unbooked > 0 && canEdit && hasJournal && (
              <Notice
                tone="warn"
                testId="stk-ledger-unbooked"
                action={
                  <StepButton
                    testId="stk-ledger-post"
                    disabled={busy}
                    onStep={() => take(() => postMissing(rules, t))}
                    look="shrink-0 cursor-pointer font-semibold underline"
                  >
                    {text('post_now')}
                  </StepButton>
                }
              >
                {text('not_booked', { n: formatInt(unbooked) })}
              </Notice>
            )}
          </>
        }
        filters={
          <>
            <FindInput
              data-testid="stk-ledger-party"
              aria-label={text('all_parties')}
              placeholder={text('all_parties')}
              value={filter.party}
              nameOf={id => names.get(id)}
              find={find}
              onFound={party => setFilter({ ...filter, party })}
              className={`${inputCls} max-w-44`}
            />
            {select(
              'kind',
              text('all_movements'),
              Object.fromEntries(SOUGHT_KINDS.map(kind => [kind, MOVEMENT_KINDS[kind]])),
            )}
            {select('status', text('all_statuses'), MOVEMENT_STATUSES)}
            {reportButton('stk-ledger-print', text('withdrawals_report'), () =>
              printWhenReady(async () => reportSpecHtml(await withdrawals())),
            )}
            {reportButton('stk-ledger-xlsx', 'Excel', () =>
              withdrawals()
                .then(spec => downloadReportXlsx(spec, 'withdrawals'))
                .catch(tellFailure),
            )}
          </>
        }
      />
      {adding && (
        <StakeholderMovementDialog
          partyId={filter.party}
          onSaved={movement => take(() => book(movement))}
          onClose={() => setAdding(false)}
        />
      )}
    </>
  )
}

const movementPages = ({ party, kind, status }: typeof ANY, onAsked?: (question: ListQuestion) => void) =>
  pagesOf('stk_movements_page', (question: ListQuestion) => {
    onAsked?.(question)
    return { p_party: party || null, p_kind: kind || null, p_status: status || null, p_q: question.p_q }
  })

/** The posted withdrawals among what the filters show. */
async function readWithdrawals(filter: typeof ANY, sought: ListQuestion): Promise<StakeholderMovement[]> {
  const isNone = (filter.kind && filter.kind !== 'withdrawal') || (filter.status && filter.status !== 'posted')
  if (isNone) return []
  const pages = movementPages({ ...filter, kind: 'withdrawal', status: 'posted' })
  return readServerPages(pages, sought)
}

const movementColumns = (nameOf: (id: string | null) => string, lang: Lang): ReportColumn<StakeholderMovement>[] => {
  const text = (key: Parameters<typeof partnerText>[1]) => partnerText(lang, key)
  const side = (key: 'in' | 'out', direction: StakeholderMovement['direction']): ReportColumn<StakeholderMovement> => ({
    key,
    label: text(key),
    type: 'money',
    noSort: true,
    value: movement => (movement.direction === direction ? movement.amount : null),
  })
  return [
    { key: 'entry_date', label: text('date'), type: 'date', ltr: true, noSort: true },
    {
      key: 'party_id',
      label: text('stakeholder'),
      strong: true,
      noSort: true,
      text: ({ party_id }) => nameOf(party_id),
    },
    { key: 'kind', label: text('movement'), noSort: true, text: row => movementName(row, lang) },
    {
      key: 'note',
      label: text('details'),
      noSort: true,
      text: ({ ref, note }) => [ref, note].filter(Boolean).join(' — '),
    },
    side('in', 'credit'),
    side('out', 'debit'),
    {
      key: 'status',
      label: text('status'),
      noSort: true,
      text: ({ status }) => MOVEMENT_STATUSES[status][lang],
      render: ({ status, approved_by }) => (
        <>
          <StatusBadge of={MOVEMENT_STATUSES} status={status} />
          {approved_by && <bdi className="block text-slate-600 text-xs">{shownPerson(approved_by, lang)}</bdi>}
        </>
      ),
    },
    {
      key: 'journal_id',
      label: text('books'),
      noSort: true,
      // Plain, since a badge would stay where there is no room for the reason, by which people decide.
      card: 'none',
      text: ({ journal_id }) => (journal_id ? text('booked') : ''),
    },
  ]
}
