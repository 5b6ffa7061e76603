import { useEffect, useState } from 'react'
import type { ViewKey } from '../../foundation/access/views'
import {
  navGroupOfView,
  openInAccordion,
  readStoredJson,
  type SidebarSection,
  withSectionOpened,
  writeStoredJson,
} from './sidebarSections'

const ACCORDION_KEY = 'navo_nav_accordion'
const OPEN_KEY = 'navo_nav_open'

function storedOpen(): Record<string, boolean> {
  const stored = readStoredJson(OPEN_KEY, {})
  return typeof stored === 'object' && stored !== null ? (stored as Record<string, boolean>) : {}
}

/** Which sections stand open, which one holds the view, and whether only one may be open. */
export function useSidebarSections(sections: SidebarSection[], view: ViewKey) {
  const [accordion, setAccordion] = useState(() => readStoredJson(ACCORDION_KEY, true) !== false)
  const [open, setOpen] = useState(storedOpen)
  /** Supply screens belong to two sections; this names the one that the user came from. */
  const [override, setOverride] = useState<string | null>(null)
  if (override && view !== 'scm') setOverride(null)

  const current =
    (view === 'scm' && sections.find(section => section.key === override)) || navGroupOfView(view, sections)
  const currentKey = current?.key

  const [openedFor, setOpenedFor] = useState<string>()
  if (currentKey !== openedFor) {
    setOpenedFor(currentKey)
    if (currentKey && !open[currentKey]) setOpen(withSectionOpened(open, currentKey, accordion))
  }

  useEffect(() => writeStoredJson(OPEN_KEY, open), [open])

  return {
    accordion,
    open,
    currentKey,
    setOverride,
    anyOpen: Object.values(open).some(Boolean),
    collapseAll: () => setOpen({}),
    toggleSection: (key: string) =>
      setOpen(open[key] ? { ...open, [key]: false } : withSectionOpened(open, key, accordion)),
    toggleAccordion() {
      setAccordion(!accordion)
      writeStoredJson(ACCORDION_KEY, !accordion)
      if (!accordion) setOpen(openInAccordion(open, currentKey))
    },
  }
}
