import { type LucideIcon, ReceiptText } from 'lucide-react'
import { useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { KpiDetailModal } from '../../foundation/dashboard/KpiDetailModal'
import { StatCard } from '../../foundation/dashboard/StatCard'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import type { InvoicePageRow } from '../../foundation/reference/invoicePaging'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { cashPositionText } from './texts'

interface SalesCardProps {
  title: string
  amount: number
  icon?: LucideIcon
  testId: string
  /** The days that it sums up. */
  from: string
  to: string
  /** Leads to the invoices, where the user may see them. */
  onOpen?: () => void
}

const LATEST = 200

/** What was sold in some days. A click lists the latest invoices of them. */
export function SalesCard({ title, amount, icon = ReceiptText, testId, ...days }: SalesCardProps) {
  const [open, setOpen] = useState(false)
  return (
    <>
      <StatCard title={title} value={SAR(amount)} icon={icon} testId={testId} onClick={() => setOpen(true)} />
      {open && <LatestSales title={title} {...days} onClose={() => setOpen(false)} />}
    </>
  )
}

const columns = (lang: Lang): ReportColumn<InvoicePageRow>[] => [
  { key: 'number', label: cashPositionText(lang, 'cNum'), ltr: true, value: ({ number, id }) => number || id },
  { key: 'date', label: cashPositionText(lang, 'cDate'), ltr: true, card: 'plain' },
  { key: 'customer_name', label: cashPositionText(lang, 'cCust'), card: 'name' },
  {
    key: 'f_total',
    label: cashPositionText(lang, 'cAmt'),
    type: 'money',
    value: invoice => invoice.f_total - invoice.credit_total,
  },
]

interface LatestSalesProps extends Pick<SalesCardProps, 'title' | 'from' | 'to' | 'onOpen'> {
  onClose: () => void
}

function LatestSales({ title, from, to, onOpen, onClose }: LatestSalesProps) {
  const { t, lang } = useLanguage()
  const { figures, failed } = useFigures('invoices_page', { p_from: from, p_to: to, p_limit: LATEST, p_sums: false })
  const rows = figures?.rows.filter(({ status }) => status !== 'canceled') ?? []
  const empty = failed ? t('ss_err_load') : figures ? undefined : t('ss_loading')
  return <KpiDetailModal detail={{ title, cols: columns(lang), rows, empty, onRow: onOpen }} onClose={onClose} />
}
