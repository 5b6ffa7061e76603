import type { ApprovalDepartment } from '../../foundation/access/permissions'
import { ALL_TABS, mayOpenTab, type ViewTab } from '../../foundation/access/tabs'
import { groupBy } from '../../foundation/perList'
import type { Lang } from '../../foundation/text/language'

/**
 * Where an approval shows buttons, among the screens that somebody may open: a module by its name, if it does so on all of
 * its tabs that take any approval, or else the tabs.
 */
export function screensOpenedBy(
  department: ApprovalDepartment,
  views: readonly string[],
  nameOf: (view: ViewTab['view']) => string,
  lang: Lang,
): string[] {
  const tabs = ALL_TABS.filter(tab => mayOpenTab(tab, views) && tab.takes?.some(one => one !== 'admin'))
  return [...groupBy(tabs, ({ view }) => view).values()].flatMap(ofView => {
    const opened = ofView.filter(({ takes }) => takes?.some(one => one === 'any' || one === department))
    return opened.length === ofView.length ? nameOf(ofView[0].view) : opened.map(tab => tab[lang])
  })
}
