import type { ReactNode } from 'react'

/** What is known of something, a line each; what isn't known has none. */
export const Facts = ({ rows }: { rows: [name: string, value: ReactNode][] }) => (
  <dl className="grid gap-3 text-sm">
    {rows.map(
      ([name, value]) =>
        value && (
          <div key={name} className="grid gap-x-4 sm:grid-cols-[9rem_1fr]">
            <dt className="text-slate-600">{name}</dt>
            <dd className="min-w-0 text-slate-900 [overflow-wrap:anywhere]">
              <bdi>{value}</bdi>
            </dd>
          </div>
        ),
    )}
  </dl>
)
