import { EXTRA_PERMISSIONS, parseStaffPermissions, type StaffPermissions } from '../../foundation/access/permissions'
import { ALL_VIEWS, NAV_GROUPS, type ViewKey } from '../../foundation/access/views'
import type { Employee } from '../../foundation/backend/schema'
import type { TextKey } from '../../foundation/text/dictionary'

/** Rights as they are stored. Without the version, whoever reads them would add views to those of a first version. */
export interface GivenPermissions extends StaffPermissions {
  ver: 2
}

/** Any stored rights, or none, in the one form in which they are written. */
export const givenPermissions = (stored: unknown): GivenPermissions => ({ ver: 2, ...parseStaffPermissions(stored) })

/** The list without these keys when it holds all of them, and else with all of them. */
export const toggled = <Key>(list: readonly Key[], ...keys: Key[]): Key[] => {
  const others = list.filter(key => !keys.includes(key))
  return others.length === list.length - keys.length ? others : [...others, ...keys]
}

export interface ViewGroup {
  key: Extract<TextKey, `navgrp_${string}`> | 'perm_group_admin'
  emoji: string
  views: ViewKey[]
}

/** What can be granted, as the navigation groups it; each view once. */
export const VIEW_GROUPS: ViewGroup[] = (() => {
  const left = new Set(ALL_VIEWS)
  const take = (views: Iterable<ViewKey>) => [...views].filter(view => left.delete(view))
  const groups: ViewGroup[] = NAV_GROUPS.map(({ key, emoji, children }) => ({ key, emoji, views: take(children) }))
  return [...groups, { key: 'perm_group_admin' as const, emoji: '⚙️', views: take([...left]) }].filter(
    ({ views }) => views.length > 0,
  )
})()

/** How many of the views are granted; the rights of the mobile app are none. */
export const countViews = ({ views }: StaffPermissions): number =>
  views.filter(view => !EXTRA_PERMISSIONS.some(extra => extra === view)).length

/** Whose rights can be copied for an employee: colleagues who sign in and have some stored. */
export const copySources = (employees: readonly Employee[], id?: string): Employee[] =>
  employees.filter(one => one.id !== id && one.has_login !== false && one.permissions)
