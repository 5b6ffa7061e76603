import { FileUp } from 'lucide-react'
import { useMemo, useState } from 'react'
import { isNotEnabled } from '../../../foundation/backend/notEnabled'
import type { PlatformBankStatement } from '../../../foundation/backend/schema'
import { Badge } from '../../../foundation/kit/Badge'
import { EmptyNote } from '../../../foundation/kit/notices/EmptyNote'
import { cardCls, primaryBtnCls } from '../../../foundation/kit/theme'
import { ListPage } from '../../../foundation/lists/ListPage'
import { fillCounts } from '../../../foundation/text/fillCounts'
import { useLanguage } from '../../../foundation/text/language'
import { newestFirst } from '../../../foundation/text/order'
import { useOwnerTable } from '../../useOwnerTable'
import { NotRead } from '../NotRead'
import { type ImportChoices, StatementImportDrawer } from './StatementImportDrawer'
import { StatementLines } from './StatementLines'
import { bankText } from './texts'

const PROVIDERS = ['Moyasar', 'Tamara', 'Tabby']

/** Statements of the operator's banks and payment providers, held against his payments and expenses. */
export function BankStatementsTab() {
  const { lang, t } = useLanguage()
  const { rows, loading, error, reload } = useOwnerTable('platform_bank_statements')
  const banks = useOwnerTable('platform_bank_accounts')
  const [chosen, setChosen] = useState<string>()
  const [importing, setImporting] = useState(false)
  const [choices, setChoices] = useState<ImportChoices>({ source: 'bank', dateOrder: 'dmy' })

  const statements = useMemo(() => rows.toSorted((a, b) => newestFirst(a.imported_at, b.imported_at)), [rows])
  const accounts = useMemo(
    () => [
      ...new Set([
        ...statements.map(({ account_label }) => account_label),
        ...banks.rows.map(({ bank_name }) => bank_name),
        ...PROVIDERS,
      ]),
    ],
    [statements, banks.rows],
  )
  const statement = statements.find(({ id }) => id === chosen)
  return (
    <div data-testid="acc-bank" className="grid grid-cols-1 gap-3">
      <ListPage
        id="bank"
        title={bankText(lang, 'title')}
        onRetry={error && !isNotEnabled(error) && rows.length === 0 ? reload : undefined}
        actions={
          <button type="button" data-testid="bank-import" onClick={() => setImporting(true)} className={primaryBtnCls}>
            <FileUp aria-hidden className="size-4" />
            {bankText(lang, 'import')}
          </button>
        }
        notices={
          error &&
          isNotEnabled(error) && (
            <NotRead error={error} missing={bankText(lang, 'sql_missing')} testId="bank-sql-missing" />
          )
        }
      >
        {statements.length > 0 ? (
          // A few years of statements scroll by themselves, so that the lines stay in view.
          <div className="-m-1 grid max-h-46 grid-cols-1 gap-2 overflow-y-auto p-1 sm:grid-cols-2 lg:grid-cols-3 xl:grid-cols-4">
            {statements.map(one => (
              <StatementCard
                key={one.id}
                statement={one}
                chosen={one.id === chosen}
                onChoose={() => setChosen(one.id)}
              />
            ))}
          </div>
        ) : (
          !error && (
            <div className={cardCls}>
              <EmptyNote text={loading ? t('ss_loading') : bankText(lang, 'none')} />
            </div>
          )
        )}
      </ListPage>
      {statement && (
        <StatementLines
          key={statement.id}
          statement={statement}
          onDeleted={() => {
            setChosen(undefined)
            reload()
          }}
        />
      )}
      {importing && (
        <StatementImportDrawer
          accounts={accounts}
          choices={choices}
          onChoices={setChoices}
          onDone={async id => {
            await reload()
            setChosen(id)
          }}
          onClose={() => setImporting(false)}
        />
      )}
    </div>
  )
}

interface StatementCardProps {
  statement: PlatformBankStatement
  chosen: boolean
  onChoose: () => void
}

function StatementCard({ statement, chosen, onChoose }: StatementCardProps) {
  const { lang } = useLanguage()
  const { id, source, account_label, period_from, period_to, line_count } = statement
  return (
    <button
      type="button"
      data-testid={`stmt-${id}`}
      aria-pressed={chosen}
      onClick={onChoose}
      className={`${cardCls} grid cursor-pointer gap-0.5 px-3 py-2 text-start transition-colors hover:border-slate-400 aria-pressed:border-brand aria-pressed:bg-brand-tint`}
    >
      <span className="flex min-w-0 items-center gap-2">
        <bdi className="min-w-0 truncate font-semibold text-slate-900 text-sm">{account_label}</bdi>
        <Badge tone={source === 'gateway' ? 'info' : 'none'} text={bankText(lang, source)} />
      </span>
      <span className="flex flex-wrap gap-x-3 text-slate-600 text-xs leading-5">
        <bdi dir="ltr">{`${period_from} → ${period_to}`}</bdi>
        <span>{fillCounts(bankText(lang, 'lines'), { n: line_count })}</span>
      </span>
    </button>
  )
}
