import { formatInt, num, SAR } from '../text/numbers'

const tick = { fontSize: 11, fill: '#64748B' }

/** Spread into the axes of the large charts, so that all reports draw them alike. */
export const CHART_X_AXIS = { tick, tickLine: false }
export const CHART_Y_AXIS = { tick, width: 78, tickFormatter: formatInt, tickLine: false, axisLine: false }

/** A deduction: negative, whichever sign the record holds. @spare */
export const formatNegativeMoney = (amount: unknown): string => SAR(-Math.abs(num(amount)))

export const roundWhole = (value: unknown): number => Math.round(num(value))
