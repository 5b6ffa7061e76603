/*
 * Compares the services offered by the guide with the tabs that the modules really have. It walks
 * through every department with every single right added, and collects links that lead to no tab
 * or to a tab hidden from those very rights.
 */
import { expect, test } from 'vitest'
import { departmentServices } from '../../admin/guide/departmentServices'
import { GUIDE_DEPARTMENTS } from '../../admin/guide/departments'
import { ALL_VIEWS, type ViewKey } from '../../foundation/access/views'
import { HUB_TABS } from '../modules/hubTabs'
import { SCREENS } from './screens'

/** One page each, with sections instead of tabs. The journey through the guide opens them. */
const LONG_PAGES: ViewKey[] = ['hub', 'inventory', 'settings']

test('whoever the guide offers a service to finds its tab in the module', () => {
  // A set, because the same broken link turns up again under many rights.
  const dead = new Set<string>()
  for (const department of GUIDE_DEPARTMENTS) {
    for (const right of ALL_VIEWS) {
      const rights = [department.entry, right]
      for (const { view, tab, hint, locked } of departmentServices(department, rights)) {
        if (locked || !SCREENS[view] || LONG_PAGES.includes(view)) continue
        // A tab named in the hint takes precedence over the service's own.
        const opened = HUB_TABS[view]?.find(({ key }) => key === (hint?.tab ?? tab))
        if (!opened) dead.add(`hubTabs.ts has no tab ${tab} of ${view}`)
        else if (opened.views && !opened.views.some(one => rights.includes(one)))
          dead.add(`${view} hides its tab ${tab} from those with ${rights.join(' and ')}`)
      }
    }
  }
  // Compared as a list, so a failure prints all the messages at once.
  expect([...dead]).toEqual([])
})
