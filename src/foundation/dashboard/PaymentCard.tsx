import type { RankedItem } from '../charts/series'
import { paymentMethodName } from '../tax/paymentMethods'
import { useLanguage } from '../text/language'
import { formatInt } from '../text/numbers'
import { DashCard } from './DashCard'
import { DonutChart } from './DonutChart'
import { dashboardText } from './texts'

/** How many documents were paid in which way. */
export function PaymentCard({ methods }: { methods: readonly RankedItem[] }) {
  const { lang } = useLanguage()
  return (
    <DashCard title={dashboardText(lang, 'payments')}>
      <DonutChart
        slices={methods}
        center={formatInt(methods.reduce((sum, { value }) => sum + value, 0))}
        nameOf={method => paymentMethodName(method, lang)}
        fmt={formatInt}
      />
    </DashCard>
  )
}
