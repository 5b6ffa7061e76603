import { useEffect, useState } from 'react'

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

  useEffect(() => {
    try {
      sessionStorage.setItem(KEY, collapsed ? '1' : '0')
    } catch {
      // The choice then lasts as long as the page.
    }
  }, [collapsed])

  useEffect(() => {
    function onKey(event: KeyboardEvent) {
      const { ctrlKey, metaKey, shiftKey, altKey, key } = event
      if (!(ctrlKey || metaKey) || shiftKey || altKey || key.toLowerCase() !== 'b') return
      event.preventDefault()
      setCollapsed(current => !current)
    }
    window.addEventListener('keydown', onKey)
    return () => window.removeEventListener('keydown', onKey)
  }, [])

  return [collapsed, () => setCollapsed(!collapsed)]
}
