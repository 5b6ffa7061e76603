import { useEffect, useEffectEvent, useState } from 'react'
import { recall, remember } from '../../foundation/remember'
import { isShortcut } from './shortcuts'

const KEY = 'navo_sidebar_collapsed'

/** Whether the sidebar of wide screens is hidden in this tab; Ctrl or Cmd with B changes it. */
export function useSidebarCollapsed(): [boolean, () => void] {
  const [collapsed, setCollapsed] = useState(() => recall(KEY, 'tab') === '1')

  function toggle() {
    setCollapsed(!collapsed)
    remember(KEY, collapsed ? '0' : '1', 'tab')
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
