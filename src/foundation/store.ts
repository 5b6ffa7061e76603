import { useSyncExternalStore } from 'react'

/** A small page-wide state: anybody reads it at any time, and the screens that use it follow its changes. */
export interface Store<State extends object> {
  get: () => State
  set: (changes: Partial<State>) => void
  subscribe: (listener: () => void) => () => void
}

export function createStore<State extends object>(initial: State): Store<State> {
  const listeners = new Set<() => void>()
  let state = initial
  return {
    get: () => state,
    set(changes) {
      const next = { ...state, ...changes }
      const keys = Object.keys(changes) as (keyof State)[]
      if (keys.every(key => Object.is(next[key], state[key]))) return
      state = next
      for (const listener of [...listeners]) listener()
    },
    subscribe(listener) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
}

/** What a screen needs of a store. `select` gives a field or a plain value, never a new object. */
export function useStore<State extends object, Part>(store: Store<State>, select: (state: State) => Part): Part {
  return useSyncExternalStore(store.subscribe, () => select(store.get()))
}
