import { openDB } from 'idb'
import type { DeviceIdentity, makeDeviceKey } from './deviceKey'

type DeviceKey = Awaited<ReturnType<typeof makeDeviceKey>>

interface Kept {
  identity: DeviceIdentity
  /** The key of an activation whose answer hasn't arrived. */
  activating: DeviceKey
}

const open = () =>
  openDB('navo-mobile', 1, {
    upgrade: database => {
      database.createObjectStore('kv')
    },
  })

async function read<Key extends keyof Kept>(key: Key): Promise<Kept[Key] | undefined> {
  const database = await open()
  try {
    return await database.get('kv', key)
  } finally {
    database.close()
  }
}

async function write(changes: Partial<Kept>): Promise<void> {
  const database = await open()
  try {
    const { store, done } = database.transaction('kv', 'readwrite')
    const steps = Object.entries(changes).map(([key, value]) =>
      value === undefined ? store.delete(key) : store.put(value, key),
    )
    await Promise.all([...steps, done])
  } finally {
    database.close()
  }
}

/** Whose phone this is; nobody's where it can't be read. */
export const readIdentity = (): Promise<DeviceIdentity | undefined> => read('identity').catch(() => undefined)
export async function saveIdentity(identity: DeviceIdentity): Promise<void> {
  await write({ identity, activating: undefined })
  // A browser that runs out of room takes it from pages that didn't ask: this key, and the owner's notes, scans and memos.
  navigator.storage?.persist?.().catch(() => {})
}
export const deleteIdentity = (): Promise<void> => write({ identity: undefined })

export const readActivatingKey = (): Promise<DeviceKey | undefined> => read('activating')
export const keepActivatingKey = (activating: DeviceKey): Promise<void> => write({ activating })
