import type { RankedItem } from '../charts/series'
import { useLanguage } from '../text/language'
import { formatInt } from '../text/numbers'
import { DashCard } from './DashCard'
import { DonutChart } from './DonutChart'
import { dashboardText } from './texts'

const NAMES = { cash: 'pay_cash', credit: 'pay_credit', card: 'pay_card', transfer: 'pay_transfer' } as const
const isNamed = (method: string): method is keyof typeof NAMES => Object.hasOwn(NAMES, method)

/** How many documents were paid in which way. */
export function PaymentCard({ methods }: { methods: readonly RankedItem[] }) {
  const { lang } = useLanguage()
  return (
    <DashCard title={dashboardText(lang, 'payments')}>
      <DonutChart
        slices={methods}
        center={formatInt(methods.reduce((sum, { value }) => sum + value, 0))}
        nameOf={method => (isNamed(method) ? dashboardText(lang, NAMES[method]) : method)}
        fmt={formatInt}
      />
    </DashCard>
  )
}
