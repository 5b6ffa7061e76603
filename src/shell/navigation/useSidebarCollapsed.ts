import { useState } from 'react'
import { useNeedsWidth } from '../../foundation/kit/screens/menuFold'
import { useShortcut } from '../../foundation/kit/screens/shortcuts'
import { useMedia } from '../../foundation/kit/useMedia'
import { recall, remember } from '../../foundation/remember'

const KEY = 'navo_sidebar_collapsed'

/**
 * Whether the sidebar of wide screens is hidden in this tab; Ctrl or Cmd with B changes it. On a small laptop it is,
 * until somebody opens it. Beside a screen that needs all the width it folds by itself, and stands there again after it.
 */
export function useSidebarCollapsed(): [boolean, () => void] {
  const needsWidth = useNeedsWidth()
  const roomy = useMedia('(min-width: 1280px)')
  const [kept, setKept] = useState(() => recall(KEY, 'tab'))
  const chosen = kept ? kept === '1' : !roomy
  const [beside, setBeside] = useState(true)
  if (!needsWidth && !beside) setBeside(true)
  const collapsed = needsWidth ? beside : chosen

  function toggle() {
    if (needsWidth) return setBeside(!beside)
    setKept(chosen ? '0' : '1')
    remember(KEY, chosen ? '0' : '1', 'tab')
  }

  useShortcut('b', toggle)
  return [collapsed, toggle]
}
