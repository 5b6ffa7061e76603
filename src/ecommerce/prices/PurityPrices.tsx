import { KpiTile } from '../../foundation/dashboard/KpiTile'
import { useLanguage } from '../../foundation/text/language'
import { formatAmount } from '../../foundation/text/numbers'
import { METAL_PURITIES } from '../metalPrices'
import { purityLabel } from '../pricingNames'
import type { Metal } from './metalBook'

/** A gram of each purity of a metal. */
export function PurityPrices({ id, metal, prices }: { id: string; metal: Metal; prices: Record<string, number> }) {
  const { lang } = useLanguage()
  return (
    <div className="grid grid-cols-2 gap-2 sm:grid-cols-4">
      {METAL_PURITIES[metal].map(purity => (
        <KpiTile
          key={purity}
          testId={`${id}-${metal}-${purity}`}
          label={purityLabel(lang, metal, purity)}
          value={prices[purity] ? formatAmount(prices[purity]) : '—'}
        />
      ))}
    </div>
  )
}
