import { recall, remember } from '../remember'
import { createStore, useStore } from '../store'

const folds = createStore<Record<string, boolean>>({})

/**
 * Whether a part of a screen is unfolded, as its user left it on this device, and the way to change that. Whoever asks for
 * the same part follows it.
 */
export function useFold(part: string, atFirst: 'open' | 'folded' = 'folded') {
  const key = `navo_fold_${part}`
  const open = useStore(folds, known => known[key] ?? (recall(key) ?? atFirst) === 'open')

  function toggle() {
    folds.set({ [key]: !open })
    remember(key, open ? 'folded' : 'open')
  }
  return [open, toggle] as const
}
