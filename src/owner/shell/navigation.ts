/*
 * Sorts the console's views into three groups and gives each an icon.
 */
import {
  BadgePercent,
  Building2,
  Gauge,
  Landmark,
  Link2,
  LockOpen,
  type LucideIcon,
  MessagesSquare,
  NotebookText,
  Presentation,
} from 'lucide-react'

export const CONSOLE_NAV = [
  { key: 'g_overview', items: ['cockpit'] },
  { key: 'g_tenants', items: ['zatca', 'unlocks', 'stklinks', 'requests'] },
  { key: 'g_money', items: ['ledger', 'accounting', 'offers', 'ads'] },
] as const

/**
 * Derived from the lists above, so a view added there without an icon below is a type error. This
 * needs their as const.
 */
export type ConsoleView = (typeof CONSOLE_NAV)[number]['items'][number]

export const CONSOLE_ICONS: Record<ConsoleView, LucideIcon> = {
  cockpit: Gauge,
  zatca: Building2,
  unlocks: LockOpen,
  stklinks: Link2,
  requests: MessagesSquare,
  ledger: NotebookText,
  accounting: Landmark,
  offers: BadgePercent,
  ads: Presentation,
}
