import { formatInt, SAR } from '../foundation/text/numbers'

// What can't be told yet is no zero.

export const percentOrDash = (percent: number | null): string => (percent === null ? '—' : `${formatInt(percent)}%`)

export const riyalsOrDash = (amount: number | null): string => (amount === null ? '—' : SAR(amount))
