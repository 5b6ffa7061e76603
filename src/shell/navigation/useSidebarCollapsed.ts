import { useEffect, useEffectEvent, useState } from 'react'
import { useNeedsWidth } from '../../foundation/kit/menuFold'
import { recall, remember } from '../../foundation/remember'
import { isShortcut } from './shortcuts'

const KEY = 'navo_sidebar_collapsed'

/**
 * Whether the sidebar of wide screens is hidden in this tab; Ctrl or Cmd with B changes it. Beside a screen that needs all
 * the width it folds by itself, and stands there again after it.
 */
export function useSidebarCollapsed(): [boolean, () => void] {
  const needsWidth = useNeedsWidth()
  const [chosen, setChosen] = useState(() => recall(KEY, 'tab') === '1')
  const [beside, setBeside] = useState(true)
  if (!needsWidth && !beside) setBeside(true)
  const collapsed = needsWidth ? beside : chosen

  function toggle() {
    if (needsWidth) return setBeside(!beside)
    setChosen(!chosen)
    remember(KEY, chosen ? '0' : '1', 'tab')
  }

  const toggleByKey = useEffectEvent(toggle)
  useEffect(() => {
    function onKey(event: KeyboardEvent) {
      if (!isShortcut(event, 'b')) return
      event.preventDefault()
      toggleByKey()
    }
    window.addEventListener('keydown', onKey)
    return () => window.removeEventListener('keydown', onKey)
  }, [])

  return [collapsed, toggle]
}
