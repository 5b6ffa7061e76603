import { useState } from 'react'
import { CheckField } from '../foundation/forms/CheckField'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { useLanguage } from '../foundation/text/language'
import { roundMoney, SAR } from '../foundation/text/numbers'

/** How far a payment may be from what documents in foreign currency came to, and settle them all the same. */
const RATE_SHARE = 0.1

/** What is owed of open bills, and what those in foreign currency came to. */
export const sumsOfBills = (bills: readonly { remaining: number; total: number; abroad: boolean }[]) => ({
  owed: roundMoney(bills.reduce((sum, { remaining }) => sum + remaining, 0)),
  abroad: bills.reduce((sum, bill) => sum + (bill.abroad ? bill.total : 0), 0),
})

/**
 * Rates move between a document and its payment. Where that explains the difference, the user can say that the payment
 * settles all that is owed. `abroad` is what the open documents in foreign currency came to.
 */
export function useSettlesInFull(testId: string, paid: number, owed: number, abroad: number) {
  const { t } = useLanguage()
  const difference = Math.abs(paid - owed)
  // The tick is for the difference that it names, and goes when that changes.
  const [agreed, setAgreed] = useState<number | null>(null)
  // After an advance nothing may be left to pay but the difference.
  const offered = paid >= 0 && difference > 0.005 && difference <= abroad * RATE_SHARE
  const ticked = agreed === difference
  return {
    /** What is owed and settled by this; null for a payment like any other. */
    settles: offered && ticked ? owed : null,
    field: offered && (
      <CheckField
        testId={testId}
        checked={ticked}
        onChange={chosen => setAgreed(chosen ? difference : null)}
        label={fillTemplate(t('settles_in_full'), { amount: SAR(difference) })}
        className="-mt-2 mb-2 sm:col-span-full"
      />
    ),
  }
}
