import { CircleAlert, CircleCheck, FileUp, LoaderCircle, SearchCheck } from 'lucide-react'
import { type DragEvent, type ReactNode, type RefObject, useMemo, useRef, useState } from 'react'
import type { NewRow } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/kit/dashboard/DashCard'
import { StatCard } from '../../foundation/kit/dashboard/StatCard'
import { EmptyNote } from '../../foundation/kit/EmptyNote'
import { EmptyState } from '../../foundation/kit/EmptyState'
import { Notice } from '../../foundation/kit/Notice'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { SortableTable } from '../../foundation/kit/SortableTable'
import { messageOf } from '../../foundation/kit/saveMessages'
import { cardCls, compactBtnCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/reports/columns'
import { RecordRow } from '../../foundation/reports/ReportTableRows'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import type { NewExpense } from '../expenses/expensePostings'
import { MatchApprovalRow, type MovementCorrection } from './MatchApprovalRow'
import {
  type BankMovement,
  type BankStatementLine,
  matchStatement,
  partReconciled,
  type StatementPair,
  type UnmatchedLine,
} from './matchStatement'
import { readBankStatement } from './readBankStatement'
import { StatementEntryRow } from './StatementEntryRow'
import { lineColumns, yellowColumns } from './statementColumns'
import { statementLineId } from './statementLineId'
import { reconciliationText } from './texts'

interface BankReconciliationProps {
  company: string
  /** Of the last statement that could be read; null before the first. */
  lines: BankStatementLine[] | null
  onLines: (lines: BankStatementLine[]) => void
  /** What the book has for these lines; null until it is known. */
  movements: BankMovement[] | null
  /** Given when that couldn't be read. */
  onRetry?: () => void
  /** Gives the ids that were reconciled now; null when none was, which the user was told. */
  reconcile: (ids: string[], correction?: MovementCorrection) => Promise<string[] | null>
  // Both answer null when nothing was saved.
  addManualTx: (movement: NewRow<'cashbox'>) => Promise<unknown>
  addExpense: (expense: NewExpense) => Promise<unknown>
}

/** Finds the lines of the bank's statement in the cash book, and books what is missing there. */
export function BankReconciliation(props: BankReconciliationProps) {
  const { lines, onLines, movements, onRetry } = props
  const { lang } = useLanguage()
  return (
    <div className="grid grid-cols-1 gap-4">
      <StatementUpload onLines={onLines} />
      {lines === null ? (
        <div className={cardCls}>
          <EmptyState text={reconciliationText(lang, 'begin')} />
        </div>
      ) : movements ? (
        <StatementReview {...props} lines={lines} movements={movements} />
      ) : onRetry ? (
        <NotLoaded id="recon" onRetry={onRetry} />
      ) : (
        <div className={cardCls}>
          <EmptyState text={reconciliationText(lang, 'parsing')} />
        </div>
      )}
    </div>
  )
}

function StatementUpload({ onLines }: Pick<BankReconciliationProps, 'onLines'>) {
  const { lang } = useLanguage()
  const [parsing, setParsing] = useState(false)
  const [over, setOver] = useState(false)
  const [error, setError] = useState('')
  const text = (key: Parameters<typeof reconciliationText>[1]) => reconciliationText(lang, key)

  async function read(file: File | undefined) {
    if (!file || parsing) return
    setParsing(true)
    setError('')
    try {
      onLines(await readBankStatement(file))
    } catch (failure) {
      setError(messageOf(failure))
    }
    setParsing(false)
  }
  const drag = (inside: boolean) => (event: DragEvent) => {
    event.preventDefault()
    setOver(inside)
  }

  return (
    <DashCard title={text('title')}>
      <p className="mb-3 text-slate-600 text-sm">{text('intro')}</p>
      <label
        onDragOver={drag(true)}
        onDragLeave={drag(false)}
        onDrop={event => {
          drag(false)(event)
          read(event.dataTransfer.files[0])
        }}
        className={`grid cursor-pointer justify-items-center gap-3 rounded-xl border border-dashed px-4 py-6 text-center text-slate-600 text-sm transition-colors focus-within:border-brand hover:border-slate-400 ${over ? 'border-brand bg-brand-tint' : 'border-slate-300'}`}
      >
        {parsing ? text('parsing') : text('drop')}
        <span className={secondaryBtnCls}>
          {parsing ? (
            <LoaderCircle aria-hidden className="size-4 animate-spin" />
          ) : (
            <FileUp aria-hidden className="size-4" />
          )}
          {text('choose')}
        </span>
        <input
          type="file"
          accept=".csv,.xlsx"
          data-testid="recon-file"
          disabled={parsing}
          onChange={({ target }) => {
            read(target.files?.[0])
            // The same file can be chosen again once it was mended.
            target.value = ''
          }}
          className="sr-only"
        />
      </label>
      {error && (
        <Notice tone="risk" role="alert" testId="recon-error" className="mt-3">
          {error}
        </Notice>
      )}
    </DashCard>
  )
}

interface StatementReviewProps extends BankReconciliationProps {
  lines: BankStatementLine[]
  movements: BankMovement[]
}

const ACTION = { key: 'act', label: '', noSort: true, text: () => '' }

function StatementReview(props: StatementReviewProps) {
  const { company, lines, movements, reconcile, addManualTx, addExpense } = props
  const { lang } = useLanguage()
  /** What was done with lines since they were read, each with its movement. */
  const [settled, setSettled] = useState<ReadonlyMap<BankStatementLine, string>>(new Map())
  const [approving, setApproving] = useState(false)
  const [entry, setEntry] = useState<BankStatementLine>()
  const tables = { green: useRef<HTMLElement>(null), yellow: useRef<HTMLElement>(null), red: useRef<HTMLElement>(null) }

  const { green, yellow, missing, reconciled } = useMemo(() => {
    const used = new Set(settled.values())
    const free = movements.filter(({ id }) => !used.has(id))
    const match = matchStatement(lines, free, settled)
    return { ...match, ...partReconciled(match.red, free) }
  }, [lines, movements, settled])
  const columns = useMemo(() => lineColumns(lang), [lang])
  const redColumns = useMemo((): ReportColumn<UnmatchedLine>[] => [...columns, ACTION], [columns])
  const reviewColumns = useMemo(() => [...yellowColumns(lang), ACTION], [lang])

  const text = (key: Parameters<typeof reconciliationText>[1]) => reconciliationText(lang, key)
  const settle = (done: [BankStatementLine, string][]) => setSettled(before => new Map([...before, ...done]))

  async function approve(pairs: StatementPair[], correction?: MovementCorrection) {
    const ids = new Set(
      await reconcile(
        pairs.map(({ id }) => id),
        correction,
      ),
    )
    settle(pairs.filter(({ id }) => ids.has(id)).map(({ id, statement }) => [statement, id]))
  }
  async function approveAll() {
    setApproving(true)
    try {
      await approve(green)
    } finally {
      setApproving(false)
    }
  }

  return (
    <>
      <div className="grid gap-3 sm:grid-cols-3">
        {(
          [
            ['green', 'matched', green, CircleCheck, 'emerald'],
            ['yellow', 'needs_review', yellow, SearchCheck, 'amber'],
            ['red', 'missing', missing, CircleAlert, 'rose'],
          ] as const
        ).map(([table, title, list, icon, tone]) => (
          <StatCard
            key={table}
            {...{ icon, tone, title: text(title), value: formatInt(list.length) }}
            onClick={() => tables[table].current?.scrollIntoView({ behavior: 'smooth', block: 'center' })}
          />
        ))}
      </div>
      {reconciled > 0 && (
        <Notice tone="info" testId="recon-before">
          {fillTemplate(text('reconciled_before'), { n: formatInt(reconciled) })}
        </Notice>
      )}

      <Lines
        place={tables.green}
        title={`${text('green')} (${formatInt(green.length)})`}
        action={
          green.length > 0 && (
            <button
              type="button"
              data-testid="recon-approve-all"
              disabled={approving}
              onClick={approveAll}
              className={primaryBtnCls}
            >
              {approving && <LoaderCircle aria-hidden className="size-4 animate-spin" />}
              {text('approve_all')}
            </button>
          )
        }
      >
        {green.length > 0 ? (
          <SortableTable testId="recon-green" columns={columns} rows={green}>
            {pair => <RecordRow key={pair.id} columns={columns} row={pair} lang={lang} />}
          </SortableTable>
        ) : (
          <EmptyNote text={text('all_approved')} />
        )}
      </Lines>

      {yellow.length > 0 && (
        <Lines place={tables.yellow} title={`${text('yellow')} (${formatInt(yellow.length)})`}>
          <SortableTable testId="recon-yellow" columns={reviewColumns} rows={yellow}>
            {pair => (
              <MatchApprovalRow
                key={pair.id}
                pair={pair}
                onApprove={(pair, correction) => approve([pair], correction)}
              />
            )}
          </SortableTable>
        </Lines>
      )}

      {missing.length > 0 && (
        <Lines place={tables.red} title={`${text('red')} (${formatInt(missing.length)})`}>
          <SortableTable testId="recon-red" columns={redColumns} rows={missing}>
            {line =>
              line.statement === entry ? (
                <tr key={line.id} data-testid={`recon-red-${line.id}`}>
                  <td colSpan={redColumns.length} className="bg-slate-50 p-4">
                    <StatementEntryRow
                      id={statementLineId(company, lines, line.statement)}
                      statement={line.statement}
                      {...{ addManualTx, addExpense }}
                      onCreated={() => {
                        settle([[line.statement, statementLineId(company, lines, line.statement)]])
                        setEntry(undefined)
                      }}
                      onCancel={() => setEntry(undefined)}
                    />
                  </td>
                </tr>
              ) : (
                <RecordRow
                  key={line.id}
                  testId={`recon-red-${line.id}`}
                  columns={columns}
                  row={line}
                  lang={lang}
                  actions={
                    <button
                      type="button"
                      data-testid={`recon-create-${line.id}`}
                      onClick={() => setEntry(line.statement)}
                      className={`${secondaryBtnCls} ${compactBtnCls}`}
                    >
                      {text('create')}
                    </button>
                  }
                />
              )
            }
          </SortableTable>
        </Lines>
      )}
    </>
  )
}

interface LinesProps {
  place: RefObject<HTMLElement | null>
  title: string
  action?: ReactNode
  children: ReactNode
}

const Lines = ({ place, title, action, children }: LinesProps) => (
  <section ref={place} className={`${cardCls} min-w-0`}>
    <header className="flex min-h-14 flex-wrap items-center gap-3 px-4 py-2">
      <h2 className="min-w-0 grow font-semibold text-slate-900">{title}</h2>
      {action}
    </header>
    {children}
  </section>
)
