import { thenShow } from '../../foundation/backend/lostAnswers'
import { useCostCentres } from '../../foundation/backend/sharedTables'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useFigures } from '../../foundation/backend/useFigures'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { useShownSection } from '../../foundation/kit/screens/useNavHint'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { useWorkspace } from '../../foundation/workspace'
import { useChartOfAccountsSource } from '../chartOfAccounts/useChartOfAccountsSource'
import { postJournalEntry, reverseJournalEntry } from '../journalPosting'
import { LedgerTools } from '../ledgerTools/LedgerTools'
import { JournalLedgerScreen } from './JournalLedgerScreen'
import { useJournal } from './journalPages'

export function JournalMount({ focus }: HubScreenProps) {
  useShownSection(focus)
  const { t } = useLanguage()
  const { access } = useWorkspace()
  const exists = useStore(tenantContext, ({ p5a }) => p5a)
  const balances = useFigures('journal_balances', {})
  // The form for them stands on the same page as the entry that can be taken back.
  const openings = useFigures('opening_balances', {})
  const proposed = useFigures('proposed_opening', {})
  const chart = useChartOfAccountsSource()
  const journal = useJournal(exists === true, chart, focus)
  useCostCentres()

  const canPost = access.approvals.includes('finance')
  const readAgain = () => {
    journal.retry()
    balances.retry()
    openings.retry()
    proposed.retry()
  }
  return (
    <JournalLedgerScreen
      journal={journal}
      balances={balances.figures}
      onRetryBalances={balances.failed ? balances.retry : undefined}
      // Until the database was asked, nothing is said to be missing.
      ready={exists !== false}
      canPost={canPost}
      {...chart}
      onPost={draft => thenShow(postJournalEntry(draft, t), readAgain)}
      onReverse={(entry, wasRight) => thenShow(reverseJournalEntry(entry, t, wasRight), readAgain)}
    >
      <LedgerTools canPost={canPost} nameOf={chart.nameOf} onDone={readAgain} />
    </JournalLedgerScreen>
  )
}
