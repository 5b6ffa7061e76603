/*
 * Sums up a request in one paragraph, the amount first and then leave days, things and details, or
 * draws nothing when it has none of these.
 */
import type { HrRequest } from '../../foundation/backend/schema'
import { useLanguage } from '../../foundation/text/language'
import { apart } from '../../foundation/text/ltr'
import { num, SAR } from '../../foundation/text/numbers'
import { leaveDays } from '../leaveDays'

/** What is asked for: how much, from when to when, which things, and in which words. */
export function RequestAbout({ request }: { request: HrRequest }) {
  const { lang } = useLanguage()
  const { amount, items, details } = request
  // Two items come out like "Paper ×3، Pens ×10". The description stands in for a missing name.
  const things = (items ?? []).map(({ item_name, description, qty }) =>
    apart(`${item_name || description || ''} ×${qty}`),
  )
  // Empty pieces are dropped before joining, so no separator is left hanging.
  const words = [leaveDays(request, lang), things.join('، '), details].filter(Boolean).join(' · ')
  if (!num(amount) && !words) return null
  return (
    <p className="break-words text-slate-700">
      {num(amount) > 0 && (
        <>
          <bdi dir="ltr" className="font-semibold">
            {SAR(amount)}
          </bdi>{' '}
        </>
      )}
      {words}
    </p>
  )
}
