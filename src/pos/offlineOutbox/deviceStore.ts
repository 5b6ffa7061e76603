import { type IDBPDatabase, openDB } from 'idb'

const STORE = 'kv'

/** Some browsers at times never answer, and a customer is waiting. */
const PATIENCE_MS = 3000

/** Undefined where the browser keeps no database. */
function using<Result>(work: (database: IDBPDatabase) => Promise<Result>): Promise<Result | undefined> {
  async function attempt() {
    let database: IDBPDatabase
    try {
      database = await openDB('navo-pos-offline', 1, { upgrade: made => void made.createObjectStore(STORE) })
    } catch {
      return undefined
    }
    try {
      return await work(database)
    } finally {
      database.close()
    }
  }
  return Promise.race([attempt(), new Promise<undefined>(resolve => setTimeout(resolve, PATIENCE_MS))])
}

/**
 * What a device keeps through a crash and a power cut: it is on the disk once it is said to be. (What pages put into
 * the local storage is in memory for up to a minute.)
 */
export const deviceStore = {
  /** False where the browser keeps no such store; fails when it is full. "relaxed" is quicker, for a crash alone. */
  put: async (key: string, value: unknown, durability: 'strict' | 'relaxed' = 'strict'): Promise<boolean> =>
    (await using(async database => {
      const writing = database.transaction(STORE, 'readwrite', { durability })
      await Promise.all([writing.store.put(value, key), writing.done])
      return true
    })) ?? false,

  get: <Value>(key: string): Promise<Value | undefined> => using(database => database.get(STORE, key)),

  /** All whose keys begin like this. */
  list: async <Value>(prefix: string): Promise<Value[]> =>
    (await using(database => database.getAll(STORE, IDBKeyRange.bound(prefix, `${prefix}\uffff`)))) ?? [],

  remove: (key: string): Promise<void> => using(database => database.delete(STORE, key)),
}
