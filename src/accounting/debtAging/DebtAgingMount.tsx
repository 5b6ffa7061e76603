import { useFigures } from '../../foundation/backend/useFigures'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { recordCustomerPayment } from '../payments'
import { DebtAgingDashboard } from './DebtAgingDashboard'

export function DebtAgingMount() {
  const { figures, failed, retry } = useFigures('customer_debts', {})
  if (!figures) return failed ? <NotLoaded id="aging" onRetry={retry} /> : <ScreenLoading />
  return (
    <DebtAgingDashboard
      debts={figures}
      recordCustomerPayment={async (customer, payment) => {
        const saved = await recordCustomerPayment(customer, payment)
        // Without an answer it may have been booked all the same.
        retry()
        return saved
      }}
    />
  )
}
