import { riyadhTimestamp } from '../foundation/text/dates'

/** A stored moment by Riyadh's clock, as lists write it: "2026-12-24 09:30". Empty for none. */
export const momentText = (moment: string | null | undefined): string =>
  moment ? riyadhTimestamp(moment).slice(0, 16) : ''
