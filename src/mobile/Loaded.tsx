import type { ReactNode } from 'react'
import { LoadFailed, SkeletonList } from './pieces'
import type { useMobileData } from './useMobileData'

interface LoadedProps<Reply extends object> {
  from: ReturnType<typeof useMobileData<Reply>>
  /** Grey ones, until the answer comes. */
  rows?: number
  children: (reply: Reply) => ReactNode
}

/** What was asked for, or how far it is. */
export function Loaded<Reply extends object>({ from, rows, children }: LoadedProps<Reply>) {
  const { data, error, reload } = from
  if (data) return children(data)
  return error === null ? <SkeletonList n={rows} /> : <LoadFailed text={error} onRetry={reload} />
}
