import { useState } from 'react'
import { recall, remember } from '../remember'

/** Whether a part of a screen is unfolded, as its user left it on this device, and the way to change that. */
export function useFold(part: string, atFirst: 'open' | 'folded' = 'folded') {
  const key = `navo_fold_${part}`
  const [open, setOpen] = useState(() => (recall(key) ?? atFirst) === 'open')

  function toggle() {
    setOpen(!open)
    remember(key, open ? 'folded' : 'open')
  }
  return [open, toggle] as const
}
