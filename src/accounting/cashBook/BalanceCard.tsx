import { Landmark, Wallet } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { KpiDetailModal } from '../../foundation/dashboard/KpiDetailModal'
import { StatCard } from '../../foundation/dashboard/StatCard'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type Lang, type Translate, useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { memoIn } from '../storedWords'
import type { CashBookRow } from './cashBook'

interface BalanceCardProps {
  method: 'cash' | 'bank'
  title: string
  /** Undefined while it isn't known. */
  amount: number | undefined
}

const LATEST = 200

/** What there is in all vaults, or in all banks. A click lists its latest movements. */
export function BalanceCard({ method, title, amount }: BalanceCardProps) {
  const [open, setOpen] = useState(false)
  return (
    <>
      <StatCard
        title={title}
        value={amount === undefined ? '—' : SAR(amount)}
        icon={method === 'cash' ? Wallet : Landmark}
        testId={`balance-${method}`}
        onClick={() => setOpen(true)}
      />
      {open && <LatestMovements method={method} title={title} onClose={() => setOpen(false)} />}
    </>
  )
}

interface LatestMovementsProps {
  method: 'cash' | 'bank'
  title: string
  onClose: () => void
}

const columns = (t: Translate, lang: Lang): ReportColumn<CashBookRow>[] => [
  { key: 'date', label: t('date'), ltr: true, card: 'plain' },
  {
    key: 'description',
    label: t('statement'),
    card: 'name',
    text: ({ description }) => memoIn(lang, description, 'cashbox'),
  },
  { key: 'amount', label: t('amount'), type: 'money' },
]

/** The latest movements of all vaults, or of all banks. */
export function LatestMovements({ method, title, onClose }: LatestMovementsProps) {
  const { t, lang } = useLanguage()
  const { figures, failed } = useFigures('cash_book_page', { p_method: method, p_limit: LATEST, p_sums: false })
  const cols = useMemo(() => columns(t, lang), [t, lang])
  const empty = failed ? t('ss_err_load') : figures ? undefined : t('ss_loading')
  return <KpiDetailModal detail={{ title, cols, rows: figures?.rows ?? [], empty }} onClose={onClose} />
}
