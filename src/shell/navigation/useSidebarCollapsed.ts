import { useEffect, useEffectEvent, useState } from 'react'
import { isShortcut } from './shortcuts'

const KEY = 'navo_sidebar_collapsed'

function storedCollapsed(): boolean {
  try {
    return sessionStorage.getItem(KEY) === '1'
  } catch {
    return false
  }
}

/** Whether the sidebar of wide screens is hidden in this tab; Ctrl or Cmd with B changes it. */
export function useSidebarCollapsed(): [boolean, () => void] {
  const [collapsed, setCollapsed] = useState(storedCollapsed)

  function toggle() {
    setCollapsed(!collapsed)
    try {
      sessionStorage.setItem(KEY, collapsed ? '0' : '1')
    } catch {
      // The choice then lasts as long as the page.
    }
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
