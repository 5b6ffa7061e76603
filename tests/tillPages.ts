import { join } from 'node:path'
import { createContext, Script } from 'node:vm'
import { build } from 'esbuild'
import type { supabase } from '../src/foundation/backend/client'
import type * as cart from '../src/pos/offlineOutbox/cart'
import type * as checkout from '../src/pos/offlineOutbox/checkout'
import type * as outbox from '../src/pos/offlineOutbox/outbox'
import type * as sendSale from '../src/pos/offlineOutbox/sendSale'
import type * as syncOutbox from '../src/pos/offlineOutbox/syncOutbox'

/** What a till's page runs, without its screen. */
type Till = typeof cart &
  typeof checkout &
  typeof outbox &
  typeof sendSale &
  typeof syncOutbox & { supabase: typeof supabase }

/** One promise for all would keep every dead page in memory. */
const never = () => new Promise<never>(() => {})

/** The library as pages load it: each runs it anew, with a memory of its own. */
export async function tillScript(): Promise<Script> {
  const modules = ['cart', 'checkout', 'outbox', 'sendSale', 'syncOutbox', '../../foundation/backend/client']
  const { outputFiles } = await build({
    stdin: {
      contents: modules.map(name => `export * from './${name}'`).join('\n'),
      resolveDir: join(import.meta.dirname, '../src/pos/offlineOutbox'),
    },
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'till',
    external: ['idb'],
    define: { 'import.meta.env': '{}' },
  })
  return new Script(outputFiles[0].text)
}

/** Numbers from 0 to 1, the same ones for the same seed. */
export function randomNumbers(seed: number): () => number {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/** How often something goes wrong, from 0 to 1. */
interface Troubles {
  /** Of all calls: the network fails before the server, the answer, or its end. */
  cuts: number
  /** Of all moments at which a page waits for the network or the disk. */
  deaths: number
}

/** A browser, as far as a till needs one: what outlives its pages, and a network that fails. */
export class Device {
  online = true
  troubles: Troubles = { cuts: 0, deaths: 0 }
  readonly storage = new Map<string, string>()
  readonly database = new Map<string, unknown>()
  readonly locks = new Map<string, { released: Promise<void>; release: () => void }>()

  constructor(
    readonly script: Script,
    readonly backend: { url: string; anonKey: string },
    readonly random: () => number,
  ) {}

  open(): TillPage {
    return new TillPage(this)
  }
}

export class TillPage {
  readonly till: Till
  readonly died: Promise<'died'>
  isDead = false
  private reportDeath!: (death: 'died') => void
  private readonly closing = new AbortController()
  private readonly held = new Set<() => void>()

  constructor(private readonly device: Device) {
    this.died = new Promise(resolve => {
      this.reportDeath = resolve
    })
    const world: Record<string, unknown> = createContext({
      ...{ console, crypto, TextEncoder, TextDecoder, URL, URLSearchParams, Headers, Request, Response },
      ...{ AbortController, AbortSignal, WebSocket, atob, btoa, structuredClone, clearTimeout, clearInterval },
      setTimeout: (work: () => void, ms: number) => setTimeout(() => this.isDead || work(), ms).unref(),
      setInterval: (work: () => void, ms: number) => setInterval(() => this.isDead || work(), ms).unref(),
      addEventListener() {},
      document: { visibilityState: 'visible', addEventListener() {} },
      location: { href: device.backend.url },
      __NAVO_BACKEND__: device.backend,
      IDBKeyRange: { bound: (from: string, to: string) => ({ from, to }) },
      require: () => ({ openDB: async () => this.database() }),
      fetch: (url: string, options: RequestInit) => this.fetch(url, options),
      localStorage: this.localStorage(),
      navigator: {
        get onLine() {
          return device.online
        },
        locks: { request: (name: string, ...rest: unknown[]) => this.lock(name, rest) },
      },
    })
    world.window = world
    device.script.runInContext(world)
    this.till = world.till as Till
  }

  /** From now on nothing that the page still does reaches anything. */
  kill(): void {
    this.isDead = true
    this.closing.abort()
    for (const release of this.held) release()
    this.reportDeath('died')
  }

  /** A moment at which the page may die. Nothing after it happens in a dead one. */
  private async moment(): Promise<void> {
    if (!this.isDead && this.device.random() < this.device.troubles.deaths) this.kill()
    if (this.isDead) await never()
  }

  private localStorage() {
    const { storage } = this.device
    return {
      getItem: (key: string) => storage.get(key) ?? null,
      setItem: (key: string, text: string) => void (this.isDead || storage.set(key, text)),
      removeItem: (key: string) => void (this.isDead || storage.delete(key)),
    }
  }

  private database() {
    const stored = this.device.database
    const does = async <Result>(work: () => Result) => {
      await this.moment()
      const result = work()
      await this.moment()
      return result
    }
    const put = (value: unknown, key: string) => does(() => void stored.set(key, structuredClone(value)))
    return {
      transaction: () => ({ store: { put }, done: Promise.resolve() }),
      get: (_: string, key: string) => does(() => stored.get(key)),
      getAll: (_: string, { from, to }: { from: string; to: string }) =>
        does(() =>
          [...stored.keys()]
            .filter(key => key >= from && key <= to)
            .sort()
            .map(key => stored.get(key)),
        ),
      delete: (_: string, key: string) => does(() => void stored.delete(key)),
      close() {},
    }
  }

  private async lock(name: string, rest: unknown[]): Promise<unknown> {
    const work = rest.at(-1) as (lock: object | null) => unknown
    const { ifAvailable = false } = rest.length > 1 ? (rest[0] as LockOptions) : {}
    const { locks } = this.device
    for (let other = locks.get(name); other; other = locks.get(name)) {
      if (ifAvailable) return work(null)
      await other.released
    }
    if (this.isDead) return never()

    let announce = () => {}
    const released = new Promise<void>(resolve => {
      announce = resolve
    })
    const release = () => {
      if (!this.held.delete(release)) return
      locks.delete(name)
      announce()
    }
    locks.set(name, { released, release })
    this.held.add(release)
    try {
      return await work({ name })
    } finally {
      release()
    }
  }

  private async fetch(url: string, options: RequestInit): Promise<Response> {
    const { random, troubles, online } = this.device
    await this.moment()
    const fate = random() / troubles.cuts
    const failure = new TypeError('Failed to fetch')
    if (!online || fate < 0.25) throw failure

    const cut = new AbortController()
    if (fate < 0.5) setTimeout(() => cut.abort(), random() * 40)
    try {
      const response = await fetch(url, { ...options, signal: AbortSignal.any([cut.signal, this.closing.signal]) })
      const body = await response.text()
      await this.moment()
      if (fate < 0.75) throw failure
      return new Response(fate < 1 ? halfOf(body, failure) : body || null, response)
    } catch {
      await this.moment()
      throw failure
    }
  }
}

/** An answer that breaks off. */
const halfOf = (body: string, failure: Error) =>
  new ReadableStream({
    start(stream) {
      stream.enqueue(new TextEncoder().encode(body.slice(0, body.length / 2)))
      stream.error(failure)
    },
  })
