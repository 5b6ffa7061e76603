import type { LeafKey } from '../../foundation/access/tabs'
import {
  JOURNAL_FAMILY_VIEWS,
  NAV_GROUPS,
  type NavGroup,
  navGroupLeaves,
  type ViewKey,
} from '../../foundation/access/views'
import { recall, remember } from '../../foundation/remember'

/** Two entries of the supply-chain section that open a tab of it instead of a view of their own. */
export const SIDEBAR_EXTRA_LEAVES = {
  warehouses: { tab: 'transfers' },
  logistics: { tab: 'shipments' },
} as const

export type ExtraLeaf = keyof typeof SIDEBAR_EXTRA_LEAVES

export const isExtraLeaf = (leaf: LeafKey): leaf is ExtraLeaf => leaf in SIDEBAR_EXTRA_LEAVES

/** The order of the sections; what isn't listed stands before the last. */
const NAV_GROUP_ORDER = [
  'finance',
  'treasury',
  'sales',
  'crm',
  'purchasing',
  'scm',
  'branches',
  'hr',
  'pos',
  'ecom',
  'projects',
  'marketing',
  'assets',
  'reports',
  'stakeholders',
  'clinic',
  'realestate',
  'contracting',
  'restaurant',
  'manufacturing',
  'settings',
].map(name => `navgrp_${name}`)

export interface SidebarSection {
  key: NavGroup['key']
  icon: NavGroup['icon']
  /** The group's views, also those that show under another entry. */
  children: ViewKey[]
  leaves: LeafKey[]
}

const position = ({ key }: NavGroup): number => {
  const index = NAV_GROUP_ORDER.indexOf(key)
  return index < 0 ? NAV_GROUP_ORDER.length - 1.5 : index
}

/** The sections that hold something for the user, in the order in which they stand. */
export function sidebarSections(allowedViews: readonly string[]): SidebarSection[] {
  const supplies = allowedViews.includes('scm') || allowedViews.includes('inventory')
  return [...NAV_GROUPS]
    .sort((a, b) => position(a) - position(b))
    .flatMap(group => {
      const leaves: LeafKey[] = navGroupLeaves(group, allowedViews)
      if (leaves.length === 0) return []
      if (group.key === 'navgrp_scm' && supplies) leaves.push('warehouses', 'logistics')
      return [{ key: group.key, icon: group.icon, children: group.children, leaves }]
    })
}

/** The section that a view belongs to; the finance views belong where the journal stands. */
export function navGroupOfView(view: ViewKey, sections: SidebarSection[]): SidebarSection | undefined {
  const home = view !== 'fixed_assets' && JOURNAL_FAMILY_VIEWS.includes(view) ? 'journal' : view
  return sections.find(section => section.children.includes(home))
}

/** The finance view that the journal's entry opens for a user. */
export const firstJournalView = (allowedViews: readonly string[]): ViewKey =>
  JOURNAL_FAMILY_VIEWS.find(view => allowedViews.includes(view)) ?? 'journal'

/** The open sections after one is opened; the accordion keeps only that one. */
export const withSectionOpened = (
  open: Record<string, boolean>,
  key: string,
  accordion: boolean,
): Record<string, boolean> => (accordion ? { [key]: true } : { ...open, [key]: true })

/** What stays open when the accordion is switched on: the current section, else the first open one. */
export function openInAccordion(open: Record<string, boolean>, current: string | undefined): Record<string, boolean> {
  const keys = Object.keys(open).filter(key => open[key])
  if (keys.length < 2) return open
  return { [current && open[current] ? current : keys[0]]: true }
}

export function readStoredJson(key: string, fallback: unknown): unknown {
  const text = recall(key)
  try {
    return text === null ? fallback : JSON.parse(text)
  } catch {
    return fallback
  }
}

export const writeStoredJson = (key: string, value: unknown): void => remember(key, JSON.stringify(value))
