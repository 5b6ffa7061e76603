import type { ComponentType } from 'react'
import { JOURNAL_FAMILY_VIEWS, type ViewKey } from '../../foundation/access/views'
import { lazyScreen } from '../../foundation/kit/lazyScreen'

/**
 * The screen of each view. A module is added here by one row; what it needs of the workspace its mount
 * takes from `useWorkspace` and `useSharedTable`. A view without a row shows a placeholder.
 */
export const SCREENS: Partial<Record<ViewKey, ComponentType>> = {
  hub: lazyScreen(() => import('./mounts/HubMount'), 'HubMount'),
  invoices: lazyScreen(() => import('./mounts/InvoicesMount'), 'InvoicesMount'),
  inventory: lazyScreen(() => import('./mounts/InventoryMount'), 'InventoryMount'),
  settings: lazyScreen(() => import('./mounts/SettingsMount'), 'SettingsMount'),
  scm: lazyScreen(() => import('./mounts/ProcurementMount'), 'ProcurementMount'),
}

/** Whether the screen of a view may be shown; the finance ledger opens for any of its six views. */
export function mayShow(view: ViewKey, allowedViews: readonly string[]): boolean {
  if (view === 'hub') return true
  const family = JOURNAL_FAMILY_VIEWS.includes(view) ? JOURNAL_FAMILY_VIEWS : [view]
  return family.some(key => allowedViews.includes(key))
}
