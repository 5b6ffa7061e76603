import { Plus } from 'lucide-react'
import { type ReactNode, type Ref, useRef, useState } from 'react'
import { useNewForm } from '../../foundation/forms/useNewForm'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { ScrollArea } from '../../foundation/kit/screens/ScrollArea'
import { cardCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { FilterBar } from '../../foundation/lists/filters/FilterBar'
import { ReportToolbar } from '../../foundation/lists/report/ReportToolbar'
import { type AccountSums, journalAccountBalances } from '../../foundation/reference/journal'
import { useLanguage } from '../../foundation/text/language'
import type { JournalEntryDraft } from '../journalPosting'
import { AccountAmounts } from './AccountAmounts'
import { JournalEntries } from './JournalEntries'
import { JournalEntryForm } from './JournalEntryForm'
import { STEP, type useJournal } from './journalPages'
import type { PostedEntry } from './jsonColumns'

interface JournalLedgerScreenProps {
  journal: Pick<ReturnType<typeof useJournal>, 'rows' | 'count' | 'error' | 'retry' | 'account' | 'bar' | 'showMore'>
  /** What the database sums for each account; null until it has answered. */
  balances: AccountSums[] | null
  onRetryBalances?: () => void
  /** False where the database has no journal. */
  ready: boolean
  canPost: boolean
  codes: string[]
  nameOf: (code: string) => string
  // Both answer false when nothing was posted.
  onPost: (draft: JournalEntryDraft) => Promise<boolean>
  onReverse: (entry: PostedEntry, wasRight: boolean) => Promise<boolean>
  /** The tools below the entries. */
  children?: ReactNode
}

/** What was posted, entry by entry and account by account. */
export function JournalLedgerScreen(props: JournalLedgerScreenProps) {
  const { balances, ready, canPost, codes, nameOf, children } = props
  const { t } = useLanguage()
  const [writing, setWriting] = useState(false)
  const entries = useRef<HTMLElement>(null)
  useNewForm(ready && canPost && (() => setWriting(true)))
  function seek(account: string) {
    props.journal.bar.setQ(account)
    // On a phone the entries stand far above their balance.
    entries.current?.scrollIntoView({ block: 'nearest' })
  }

  return (
    <div data-testid="journal-ledger" className="grid grid-cols-1 gap-3">
      <PageHeading
        title={t('jr_title')}
        actions={
          ready &&
          canPost && (
            <button type="button" data-testid="je-new" onClick={() => setWriting(true)} className={primaryBtnCls}>
              <Plus aria-hidden className="size-4" />
              {t('jr_new')}
            </button>
          )
        }
      />
      <p className="max-w-[100ch] text-slate-600 text-sm leading-6">{t('jr_banner')}</p>
      {!ready && (
        <Notice missing tone="warn" testId="journal-not-ready">
          {t('jr_run_sql')}
        </Notice>
      )}
      <div className="grid grid-cols-1 gap-3 xl:grid-cols-[3fr_2fr]">
        <Entries {...props} place={entries} />
        <Card title={t('jr_trial')} testId="card-trial-balance">
          {props.onRetryBalances && !balances ? (
            <NotLoaded id="tb" onRetry={props.onRetryBalances} />
          ) : (
            <TrialBalance sums={ready ? balances : []} nameOf={nameOf} onAccount={seek} />
          )}
        </Card>
      </div>
      {children}
      <Modal open={writing} wide title={t('jr_new')} onClose={() => setWriting(false)}>
        <JournalEntryForm onPost={props.onPost} codes={codes} nameOf={nameOf} />
      </Modal>
    </div>
  )
}

function Entries(props: JournalLedgerScreenProps & { place: Ref<HTMLElement> }) {
  const { journal, ready, canPost, nameOf, onReverse, place } = props
  const { t } = useLanguage()
  const { rows, count, error, account, bar } = journal
  return (
    <Card
      ref={place}
      title={t('jr_entries')}
      testId="card-journal-entries"
      controls={
        <ReportToolbar controls={<FilterBar {...bar} hideParty placeholder={t('jr_entries')} />} output={null} />
      }
    >
      {error && count === null ? (
        <NotLoaded id="je" onRetry={journal.retry} />
      ) : rows.length === 0 ? (
        <EmptyNote text={ready && count === null ? t('ss_loading') : t('jr_empty')} />
      ) : (
        <JournalEntries entries={rows} account={account} nameOf={nameOf} canPost={canPost} onReverse={onReverse} />
      )}
      {count !== null && count > rows.length && rows.length > 0 && (
        <div className="border-slate-100 border-t p-3 text-center">
          <button type="button" data-testid="je-more" onClick={journal.showMore} className={secondaryBtnCls}>
            <bdi dir="ltr">
              {rows.length} / {count} — +{STEP}
            </bdi>
          </button>
        </div>
      )}
    </Card>
  )
}

interface TrialBalanceProps {
  sums: AccountSums[] | null
  nameOf: (code: string) => string
  /** Shows what was posted on an account. */
  onAccount: (code: string) => void
}

function TrialBalance({ sums, nameOf, onAccount }: TrialBalanceProps) {
  const { t } = useLanguage()
  if (!sums?.length) return <EmptyNote text={t(sums ? 'jr_empty' : 'ss_loading')} />
  const { rows, totalDebit, totalCredit, balanced } = journalAccountBalances(sums)
  return (
    // Headings and sums stay in view while the accounts scroll between them.
    <div className="[&_tfoot]:sticky [&_tfoot]:bottom-0 [&_thead]:sticky [&_thead]:top-0">
      <AccountAmounts
        id="tb"
        rows={rows}
        nameOf={nameOf}
        onAccount={onAccount}
        totalLabel={t('jr_total')}
        totals={{ debit: totalDebit, credit: totalCredit }}
      />
      <p
        data-testid="tb-status"
        data-balanced={balanced}
        className={`px-3 py-2 text-sm ${balanced ? 'text-emerald-800' : 'font-semibold text-rose-700'}`}
      >
        {t(balanced ? 'jr_tb_ok' : 'jr_tb_bad')}
      </p>
    </div>
  )
}

interface CardProps {
  ref?: Ref<HTMLElement>
  title: string
  testId: string
  controls?: ReactNode
  children: ReactNode
}

/** A long list that scrolls by itself, so that what stands below it stays within reach. */
const Card = ({ ref, title, testId, controls, children }: CardProps) => (
  <section
    ref={ref}
    data-testid={testId}
    className={`${cardCls} flex max-h-[min(42rem,70dvh)] min-w-0 flex-col overflow-clip xl:h-[42rem]`}
  >
    <header className="grid gap-3 border-slate-200 border-b px-4 py-3">
      <h2 className="font-semibold text-slate-900">{title}</h2>
      {controls}
    </header>
    <ScrollArea className="min-h-0 grow">{children}</ScrollArea>
  </section>
)
