import { roundCents } from '../../foundation/text/numbers'
import type { MonthFlow } from '../jsonColumns'

/** The five kinds of money that the cockpit tells apart, in the order in which it shows them. */
export const COCKPIT_CATEGORIES = [
  { key: 'revenue', icon: '💰', colour: '#4A2FE0' },
  { key: 'opex', icon: '🧾', colour: '#64748B' },
  { key: 'liabilities', icon: '🏦', colour: '#D4A24C' },
  { key: 'cloud', icon: '☁️', colour: '#1D3F8F' },
  { key: 'gateway', icon: '🏛️', colour: '#9DB2C9' },
] as const
export type CockpitCategory = (typeof COCKPIT_CATEGORIES)[number]['key']

export interface PlatformFlowTotals extends Record<CockpitCategory, number> {
  net: number
  /** Of a single month: who pays every month would count in each. */
  payingTenants: number
  negativeRows: number
  unknownRows: number
}

/** The sums of the months that count. */
export function sumPlatformFlows(flows: readonly MonthFlow[], counts: (month: string) => boolean): PlatformFlowTotals {
  const counted = flows.filter(({ month }) => counts(month))
  const sum = (key: Exclude<keyof MonthFlow, 'month'>) =>
    roundCents(counted.reduce((total, flow) => total + flow[key], 0))
  const revenue = sum('revenue')
  const costs = { opex: sum('opex'), liabilities: sum('liabilities'), cloud: sum('cloud'), gateway: sum('gateway') }
  return {
    revenue,
    ...costs,
    net: roundCents(revenue - costs.opex - costs.liabilities - costs.cloud - costs.gateway),
    payingTenants: sum('paying_tenants'),
    negativeRows: sum('negative_rows'),
    unknownRows: sum('unknown_rows'),
  }
}
