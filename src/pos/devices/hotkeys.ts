import { useEffect, useEffectEvent } from 'react'
import { isDialogOpen } from '../../foundation/kit/dialogs/dialogs'
import { readLocalJson, remember, writeLocalJson } from '../../foundation/remember'
import { POS_FKEYS } from '../backOffice/vocabularies'

const HOTKEYS_KEY = 'navo_pos_keys'

/** What a cashier does by one key, and which. */
export const DEFAULT_POS_HOTKEYS = {
  focus: 'F2',
  qty: 'F3',
  pay: 'F4',
  price: 'F5',
  customer: 'F6',
  returns: 'F7',
  hold: 'F8',
  reprint: 'F9',
  drawer: 'F10',
}
export type PosAction = keyof typeof DEFAULT_POS_HOTKEYS
export type PosHotkeys = Record<PosAction, string>

export const POS_HOTKEY_ACTIONS = Object.keys(DEFAULT_POS_HOTKEYS) as PosAction[]

const FUNCTION_KEYS = new Set<string>(POS_FKEYS)
const ALLOWED_KEYS = new Set<string>([...POS_FKEYS, 'Insert', 'Home', 'End', 'PageUp', 'PageDown'])

/** The first action whose key can't be used, or is taken by an action before it. */
export const invalidHotkeyAction = (keys: PosHotkeys): PosAction | undefined =>
  POS_HOTKEY_ACTIONS.find(
    (action, place) =>
      !ALLOWED_KEYS.has(keys[action]) || POS_HOTKEY_ACTIONS.slice(0, place).some(other => keys[other] === keys[action]),
  )

/** The defaults with what was chosen instead; the defaults alone when one key would do two things. */
export function mergeHotkeys(chosen?: Partial<PosHotkeys> | null): PosHotkeys {
  const keys = { ...DEFAULT_POS_HOTKEYS, ...chosen }
  return invalidHotkeyAction(keys) ? { ...DEFAULT_POS_HOTKEYS } : keys
}

/** The keys of this browser. */
export const readHotkeys = (): PosHotkeys => mergeHotkeys(readLocalJson(HOTKEYS_KEY, null))

/** Keeps them on this browser; null brings the defaults back. */
export const saveHotkeys = (keys: PosHotkeys | null): void =>
  keys ? writeLocalJson(HOTKEYS_KEY, keys) : remember(HOTKEYS_KEY, null)

/** Runs an action by its key, whatever has the focus. Actions that aren't given leave their keys to the browser. */
export function usePosHotkeys(keys: PosHotkeys, actions: Partial<Record<PosAction, () => void>>): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (event.ctrlKey || event.altKey || event.metaKey || event.shiftKey) return
    // Some input methods hide the name of a key, but not its place.
    const action = POS_HOTKEY_ACTIONS.find(one => keys[one] === event.key || keys[one] === event.code)
    const run = action && actions[action]
    if (!run) return
    const covered = isDialogOpen()
    // Home and End belong to the fields of a dialog, but F5 would load the page anew and lose the cart.
    if (covered && !FUNCTION_KEYS.has(keys[action])) return
    event.preventDefault()
    if (!covered && !event.repeat) run()
  })

  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => press(event)
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [])
}
