import type { HrRequest } from '../../foundation/backend/schema'
import { apart } from '../../foundation/text/ltr'
import { num, SAR } from '../../foundation/text/numbers'

/** What is asked for: how much, which things, and in which words. */
export function RequestAbout({ request: { amount, items, details } }: { request: HrRequest }) {
  const things = (items ?? []).map(({ item_name, description, qty }) =>
    apart(`${item_name || description || ''} ×${qty}`),
  )
  const words = [things.join('، '), details].filter(Boolean).join(' · ')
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
