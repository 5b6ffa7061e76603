import { useCallback, useRef, useState } from 'react'
import type { SupplierPaymentDraft } from '../../accounting/payments'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { PageBody } from '../../foundation/kit/screens/PageHeading'
import { useLanguage } from '../../foundation/text/language'
import { OpenBills } from './OpenBills'
import { PayablesFigures } from './PayablesFigures'
import { SupplierAging } from './SupplierAging'
import { SupplierBalancesPanel } from './SupplierBalancesPanel'
import { type PaymentTarget, SupplierPaymentForm } from './SupplierPaymentForm'
import { SupplierPaymentsLog } from './SupplierPaymentsLog'
import { SupplierStatementPanel } from './SupplierStatementPanel'
import { useSupplierFigures } from './supplierFigures'
import { payablesText } from './texts'

interface PayablesPanelProps {
  /** The database keeps due dates and payments. */
  ready: boolean
  canPay: boolean
  /** False when nothing was paid. */
  onPay: (payment: SupplierPaymentDraft, how: { settles: number | null }) => Promise<boolean | null>
  /** Takes back a payment that was a mistake. */
  onTakeBack: (id: string) => Promise<boolean>
}

/** What is owed to suppliers, and since when; the payments, and the account of each supplier. */
export function PayablesPanel({ ready, ...props }: PayablesPanelProps) {
  const { lang } = useLanguage()
  if (ready) return <Payables {...props} />
  return (
    <Notice tone="warn" testId="payables-off">
      {payablesText(lang, 'off')}
    </Notice>
  )
}

function Payables({ canPay, onPay, onTakeBack }: Omit<PayablesPanelProps, 'ready'>) {
  const { figures, failed, retry } = useSupplierFigures('payables', {})
  const [paying, setPaying] = useState<PaymentTarget>()
  const [account, setAccount] = useState('')
  const statement = useRef<HTMLDivElement>(null)

  const openStatement = useCallback((account: string) => {
    setAccount(account)
    // Dialogs give the focus back first, and the page follows it.
    setTimeout(() => statement.current?.scrollIntoView({ behavior: 'smooth' }), 50)
  }, [])
  const pay = canPay ? setPaying : undefined

  if (failed && !figures) return <NotLoaded id="payables" onRetry={retry} />
  return (
    <div data-testid="payables-panel" className="grid grid-cols-1 gap-6">
      <PageBody>
        <PayablesFigures figures={figures} onPay={pay} onSupplier={openStatement} />
        <SupplierAging rows={figures?.rows} onPay={pay} />
        <OpenBills onPay={pay} />
        <SupplierPaymentsLog onTakeBack={canPay ? onTakeBack : undefined} />
        <SupplierBalancesPanel onOpen={openStatement} />
        <div ref={statement} data-sec="statement">
          <SupplierStatementPanel account={account} setAccount={setAccount} />
        </div>
      </PageBody>
      {paying && <SupplierPaymentForm target={paying} onSave={onPay} onClose={() => setPaying(undefined)} />}
    </div>
  )
}
