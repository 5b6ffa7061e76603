/** The tabs of requests, in the order in which they stand. */
export const REQUEST_TABS = [
  'dashboard',
  'mine',
  'approvals',
  'all',
  'fulfil',
  'oversight',
  'settings',
  'verify',
  'myapp',
] as const

export type RequestsTab = (typeof REQUEST_TABS)[number]
