import type { EmployeeHome } from './employeeHome'
import type { FeedCategory } from './feedCategories'
import type { RequestPrefill } from './requests/requestKinds'

/** What opens beside the first page: services, the messages, and the employee's own page. */
export type ServiceKey =
  | 'myday'
  | 'req'
  | 'dir'
  | `feed:${FeedCategory}`
  | 'scan'
  | 'voice'
  | 'notes'
  | 'hol'
  | 'log'
  | 'pay'
  | 'team'
  | 'msg'
  | 'me'

/** What a screen is opened with. */
export interface ServiceOptions {
  /** A request that is written in part. */
  request?: RequestPrefill
  /** A kept scan to show. */
  open?: string
  /** Records at once. */
  auto?: boolean
}

export type Go = (key: ServiceKey, options?: ServiceOptions) => void

/** What each service may need; most take two of these. */
export interface ServiceProps {
  view: ServiceKey
  options: ServiceOptions
  home: EmployeeHome
  photo: string | null
  go: Go
  onBack: () => void
  /** The backend refuses this phone. */
  onAuthFail: () => void
  /** Something that the first page shows has changed. */
  onChanged: () => void
  /** A screen that has a header of its own for a while does without the one above it. */
  setInChat: (inChat: boolean) => void
}
