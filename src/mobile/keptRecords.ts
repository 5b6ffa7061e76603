import { type IDBPDatabase, openDB } from 'idb'
import { newestFirst } from '../foundation/text/order'

interface Kept {
  id: string
  created: string
}

/** What the phone alone keeps of one kind, in a database of its own. Each call fails where the phone refuses it. */
export function keptRecords<Item extends Kept>(name: string, store: string) {
  async function using<Result>(work: (database: IDBPDatabase) => Promise<Result>): Promise<Result> {
    const database = await openDB(name, 1, {
      upgrade: made => void made.createObjectStore(store, { keyPath: 'id' }),
    })
    try {
      return await work(database)
    } finally {
      database.close()
    }
  }

  return {
    /** The newest first. */
    list: async (): Promise<Item[]> =>
      (await using<Item[]>(database => database.getAll(store))).sort((a, b) => newestFirst(a.created, b.created)),
    get: (id: string): Promise<Item | undefined> => using(database => database.get(store, id)),
    put: (item: Item): Promise<void> =>
      using(async database => {
        // Whatever is said to be saved is on the disk.
        const writing = database.transaction(store, 'readwrite', { durability: 'strict' })
        await Promise.all([writing.store.put(item), writing.done])
      }),
    remove: (id: string): Promise<void> => using(database => database.delete(store, id)),
    clear: (): Promise<void> => using(database => database.clear(store)),
  }
}
