import { formatInt, SAR } from '../foundation/text/numbers'

interface SoldLinesProps {
  customer: string | null
  lines: readonly { description: string; qty: unknown; price: unknown }[]
}

/** Whom something is sold to, and what it is, as it was written. */
export const SoldLines = ({ customer, lines }: SoldLinesProps) => (
  <>
    <p className="font-semibold text-slate-900">
      <bdi>{customer}</bdi>
    </p>
    <ul className="divide-y divide-slate-100 border-slate-200 border-y">
      {lines.map(({ description, qty, price }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: written lines stay in their order
        <li key={at} className="flex items-baseline gap-4 py-2">
          <span className="min-w-0 grow break-words">
            <bdi>{description}</bdi>
          </span>
          <bdi dir="ltr" className="shrink-0 text-slate-600">
            {formatInt(qty)} × {SAR(price)}
          </bdi>
        </li>
      ))}
    </ul>
  </>
)
