/*
 * Defines the console's panels in one table, from which the type of a view and the list of views
 * are derived. ConsoleShell takes the component to show from it, ConsoleSidebar the groups and
 * icons.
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
import type { ReactNode } from 'react'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'

/**
 * The group must be one of PANEL_GROUPS, because the sidebar goes through those and would never
 * list a panel of another.
 */
interface ConsolePanel {
  group: (typeof PANEL_GROUPS)[number]
  icon: LucideIcon
  /** Loaded when it is first opened. It asks the server for its own rows. */
  Panel: (props: object) => ReactNode
}

/**
 * The order of the groups in the sidebar.
 */
export const PANEL_GROUPS = ['g_overview', 'g_tenants', 'g_money'] as const

/** What the console shows, in the order of its sidebar. The name of a panel is the text of "nav_" and its key. */
export const PANELS = {
  cockpit: {
    group: 'g_overview',
    icon: Gauge,
    Panel: lazyScreen(() => import('../money/FinancialCockpit'), 'FinancialCockpit'),
  },
  zatca: {
    group: 'g_tenants',
    icon: Building2,
    Panel: lazyScreen(() => import('../companies/ZatcaTenantList'), 'ZatcaTenantList'),
  },
  unlocks: {
    group: 'g_tenants',
    icon: LockOpen,
    Panel: lazyScreen(() => import('../unlocks/UnlockRequestsQueue'), 'UnlockRequestsQueue'),
  },
  stklinks: {
    group: 'g_tenants',
    icon: Link2,
    Panel: lazyScreen(() => import('../links/HoldingLinkRequestsQueue'), 'HoldingLinkRequestsQueue'),
  },
  requests: {
    group: 'g_tenants',
    icon: MessagesSquare,
    Panel: lazyScreen(() => import('../settings/RequestsPanel'), 'RequestsPanel'),
  },
  ledger: {
    group: 'g_money',
    icon: NotebookText,
    Panel: lazyScreen(() => import('../ledger/PlatformLedger'), 'PlatformLedger'),
  },
  accounting: {
    group: 'g_money',
    icon: Landmark,
    Panel: lazyScreen(() => import('../books/PlatformAccounting'), 'PlatformAccounting'),
  },
  offers: {
    group: 'g_money',
    icon: BadgePercent,
    Panel: lazyScreen(() => import('../offers/PublicOfferPanel'), 'PublicOfferPanel'),
  },
  ads: {
    group: 'g_money',
    icon: Presentation,
    Panel: lazyScreen(() => import('../ads/AdStudio'), 'AdStudio'),
  },
} satisfies Record<string, ConsolePanel>

/**
 * Satisfies checks the table but keeps its exact keys; with a Record annotation this would be just
 * string.
 */
export type ConsoleView = keyof typeof PANELS

/**
 * Object.keys returns string[], hence the cast. It keeps the order of writing for names like
 * these, but would put whole-number keys first.
 */
export const CONSOLE_VIEWS = Object.keys(PANELS) as ConsoleView[]
