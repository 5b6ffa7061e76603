import { AlarmClock, CalendarClock, HandCoins, Users } from 'lucide-react'
import { useMemo, useState } from 'react'
import { KpiDetailModal } from '../../foundation/dashboard/KpiDetailModal'
import { KpiGrid, type KpiItem } from '../../foundation/dashboard/KpiGrid'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import type { PayableBill, PayablesAging, SupplierAgingRow } from '../jsonColumns'
import { openBillColumns } from './openBillColumns'
import type { PaymentTarget } from './SupplierPaymentForm'
import { useSupplierFigures } from './supplierFigures'
import { payablesText } from './texts'

interface PayablesFiguresProps {
  figures: PayablesAging | null
  /** Given to whoever may pay. */
  onPay?: (target: PaymentTarget) => void
  onSupplier: (account: string) => void
}

type BillsKey = 'k_out' | 'k_over' | 'k_soon'

const STATUSES = { k_out: null, k_over: 'overdue', k_soon: 'due_soon' } as const

/** What is owed in all. A click lists the bills or the suppliers behind a figure. */
export function PayablesFigures({ figures, onPay, onSupplier }: PayablesFiguresProps) {
  const { lang } = useLanguage()
  const [open, setOpen] = useState<BillsKey>()
  const totals = figures?.totals

  const supplierColumns: ReportColumn<SupplierAgingRow>[] = [
    { key: 'supplier', label: payablesText(lang, 'sup'), strong: true },
    { key: 'outstanding', label: payablesText(lang, 'tot'), type: 'money', total: 'sum' },
  ]
  const card = (id: string, icon: KpiItem['icon'], key: BillsKey, amount?: number): KpiItem => ({
    id,
    icon,
    label: payablesText(lang, key),
    value: amount === undefined ? '—' : SAR(amount),
    onClick: () => setOpen(key),
  })
  return (
    <>
      <KpiGrid
        items={[
          card('ap-out', HandCoins, 'k_out', totals?.outstanding),
          { ...card('ap-over', AlarmClock, 'k_over', totals?.overdue), warn: Number(totals?.overdue) > 0 },
          card('ap-soon', CalendarClock, 'k_soon', totals?.dueSoon),
          {
            id: 'ap-sup',
            icon: Users,
            label: payablesText(lang, 'k_sup'),
            value: totals?.suppliers ?? '—',
            detail: {
              title: payablesText(lang, 'k_sup'),
              cols: supplierColumns,
              rows: figures?.rows ?? [],
              onRow: ({ account }: SupplierAgingRow) => onSupplier(account),
              empty: payablesText(lang, 'none'),
            },
          },
        ]}
      />
      {open && <BillsBehind figure={open} onPay={onPay} onClose={() => setOpen(undefined)} />}
    </>
  )
}

interface BillsBehindProps extends Pick<PayablesFiguresProps, 'onPay'> {
  figure: BillsKey
  onClose: () => void
}

function BillsBehind({ figure, onPay, onClose }: BillsBehindProps) {
  const { t, lang } = useLanguage()
  const { figures, failed } = useSupplierFigures('payable_bills', { p_status: STATUSES[figure] })
  const cols = useMemo(() => openBillColumns(lang), [lang])
  const detail = {
    title: payablesText(lang, figure),
    cols,
    rows: figures?.rows ?? [],
    empty: failed ? t('ss_err_load') : figures ? payablesText(lang, 'none') : t('ss_loading'),
    onRow: onPay && (({ account, supplier, id }: PayableBill) => onPay({ account, supplier, billId: id })),
  }
  return <KpiDetailModal detail={detail} onClose={onClose} />
}
