import type { SupabaseClient } from '@supabase/supabase-js'
import { blankDatesToNull, refusalWords, saveErrorText } from '../kit/saveMessages'
import { showToast } from '../kit/toasts'
import { createStore, type Store } from '../store'
import { fillTemplate } from '../text/fillTemplate'
import { storedLang } from '../text/language'
import { ltr } from '../text/ltr'
import { uid } from '../text/uid'
import { supabase } from './client'
import { MAX_ROWS, readAllPages } from './readAllPages'
import type { NewRow, TableName, Tables } from './schema'
import { type Phase, readyTenant, tenantContext } from './tenantContext'
import { tableText } from './texts'

/** Tables whose rows can be told apart by their id. */
export type RecordTable = {
  [Name in TableName]: Tables[Name] extends { id: string | number } ? Name : never
}[TableName]

export interface TableOptions<Name extends RecordTable> {
  orderBy?: keyof Tables[Name] & string
  ascending?: boolean
  /** Off only for link tables that companies share. */
  tenantScope?: boolean
  requirePhase?: Phase
}

export interface TableState<Name extends RecordTable> {
  rows: Tables[Name][]
  loading: boolean
  /** False after a failure, until the next load or write that succeeds. */
  connected: boolean
}

type SaveRow<Name extends RecordTable> = (row: Record<string, unknown>) => Promise<Tables[Name]>

export interface TableActions<Name extends RecordTable> {
  refresh: () => Promise<void>
  /** The saved row, or null when it wasn't saved. `save` sends it where the server saves other rows along with it. */
  insertRow: (record: NewRow<Name>, save?: SaveRow<Name>) => Promise<Tables[Name] | null>
  updateRow: (id: string, patch: Partial<Tables[Name]>) => Promise<boolean>
  deleteRow: (id: string) => Promise<boolean>
  /** Shows rows that the server saved along with another table's. */
  takeRows: (saved: Tables[Name][]) => void
  /** Changes the rows on this screen only. */
  setRows: (rows: Tables[Name][] | ((rows: Tables[Name][]) => Tables[Name][])) => void
}

export interface TableSourceHandle<Name extends RecordTable> {
  state: Store<TableState<Name>>
  actions: TableActions<Name>
  /** Loads the rows now and whenever another company is chosen, until the returned function is called. */
  open: () => () => void
}

const LOGGED = {
  insert: 'فشل الحفظ الفعلي في Supabase:',
  update: 'فشل تحديث السجل في Supabase:',
  delete: 'فشل حذف السجل من Supabase:',
}

/** Tells the user what failed and why; the server's English words keep their order inside an Arabic sentence. */
function tellFailure(what: 'load' | keyof typeof LOGGED, table: string, reason: string): void {
  const words = /^[ -~]+$/.test(reason) ? ltr(reason) : reason
  showToast(`⚠️ ${tableText(storedLang(), what)} "${table}": ${words}`)
}

/** Whether somebody else's row has what a new one wanted for itself. */
const isTaken = (error: unknown): boolean => error instanceof Object && 'code' in error && error.code === '23505'

const messageOf = (error: unknown): string =>
  refusalWords((error instanceof Object && 'message' in error && String(error.message)) || String(error))

/** One table of the company, whole and in memory, kept in step with what its screen writes. */
export function createTableSource<Name extends RecordTable>(
  table: Name,
  options: TableOptions<Name> = {},
): TableSourceHandle<Name> {
  type Row = Tables[Name]
  const { ascending = false, tenantScope = true, requirePhase } = options
  const orderBy: string = options.orderBy ?? 'created_at'
  // Rows without a value come last in ascending order, and nothing is counted from a value to them.
  const countBy = !ascending || ['created_at', 'id'].includes(orderBy) ? orderBy : null
  const backend: SupabaseClient = supabase
  const noRows: Row[] = []
  const state = createStore<TableState<Name>>({ rows: noRows, loading: true, connected: true })

  /** Ends when the screen closes or shows another company: what was asked before is of no use then. */
  let visit = new AbortController()
  let loadsStarted = 0
  let lastShown = 0
  /** What was written while a load runs, so that its answer, read earlier, doesn't undo it on the screen. */
  const writesDuringLoads = new Set<((rows: Row[]) => Row[])[]>()

  const owner = (tenant: string) => (tenantScope ? { tenant_id: tenant } : {})

  async function refresh(): Promise<void> {
    const tenant = readyTenant(requirePhase)
    if (!tenant) return state.set({ rows: noRows, loading: true })

    const load = ++loadsStarted
    const { signal } = visit
    const outdated = () => signal.aborted || load < lastShown
    const writes: ((rows: Row[]) => Row[])[] = []
    writesDuringLoads.add(writes)
    state.set({ loading: true })
    try {
      const { rows, capped } = await readAllPages<Row>(async (from, to, since) => {
        const all = backend.from(table).select('*').match(owner(tenant))
        const rest = since === null ? all : ascending ? all.gte(orderBy, since) : all.lte(orderBy, since)
        const { data, error } = await rest.order(orderBy, { ascending }).order('id').range(from, to).abortSignal(signal)
        if (error) throw error
        return data
      }, countBy)
      if (outdated()) return
      lastShown = load
      if (capped) showToast(`⚠️ ${fillTemplate(tableText(storedLang(), 'capped'), { table, max: MAX_ROWS })}`)
      state.set({ rows: writes.reduce((current, write) => write(current), rows), connected: true })
    } catch (error) {
      if (outdated()) return
      const message = messageOf(error)
      console.warn(`تعذر جلب بيانات الجدول ${table} من Supabase — لن تُستخدم نسخة محلية بديلة.`, message)
      state.set({ connected: false })
      tellFailure('load', table, message)
    } finally {
      writesDuringLoads.delete(writes)
      if (load === loadsStarted && !signal.aborted) state.set({ loading: false })
    }
  }

  /** Shows what the server saved. */
  function changeRows(change: (rows: Row[]) => Row[]): void {
    for (const writes of writesDuringLoads) writes.push(change)
    state.set({ rows: change(state.get().rows), connected: true })
  }

  /** Sends a write and patches the rows with what it saved; null when it failed, which the user is told. */
  async function write<Saved>(
    kind: keyof typeof LOGGED,
    send: (tenant: string) => Promise<Saved>,
    patch: (rows: Row[], saved: Saved) => Row[],
  ): Promise<Saved | null> {
    const { signal } = visit
    try {
      const tenant = readyTenant(requirePhase)
      if (!tenant) throw new Error(tableText(storedLang(), 'not_ready'))
      const saved = await send(tenant)
      if (signal.aborted) return saved
      changeRows(rows => patch(rows, saved))
      return saved
    } catch (error) {
      const message = kind === 'delete' ? messageOf(error) : saveErrorText(messageOf(error))
      console.error(`[${table}] ${LOGGED[kind]}`, message)
      state.set({ connected: false })
      tellFailure(kind, table, message)
      // The screen doesn't know that row yet, and would go on proposing the same.
      if (isTaken(error)) refresh()
      return null
    }
  }

  async function saveAlone(row: Record<string, unknown>): Promise<Row> {
    const { data, error } = await backend.from(table).insert(row).select().single<Row>()
    if (error) throw error
    if (!data) throw new Error('Supabase returned no saved row')
    return data
  }

  function insertRow(record: NewRow<Name>, save: SaveRow<Name> = saveAlone): Promise<Row | null> {
    return write(
      'insert',
      tenant =>
        save({
          id: uid(),
          created_at: new Date().toISOString(),
          ...blankDatesToNull(record),
          ...owner(tenant),
        }),
      (rows, saved) => [saved, ...rows.filter(row => row.id !== saved.id)],
    )
  }

  async function updateRow(id: string, patch: Partial<Row>): Promise<boolean> {
    const { tenant_id, ...fields } = blankDatesToNull(patch)
    const saved = await write(
      'update',
      async tenant => {
        const { error } = await backend
          .from(table)
          .update(fields)
          .match({ id, ...owner(tenant) })
        if (error) throw error
        return true
      },
      rows => rows.map(row => (row.id === id ? { ...row, ...fields } : row)),
    )
    return saved === true
  }

  async function deleteRow(id: string): Promise<boolean> {
    const deleted = await write(
      'delete',
      async tenant => {
        const { error } = await backend
          .from(table)
          .delete()
          .match({ id, ...owner(tenant) })
        if (error) throw error
        return true
      },
      rows => rows.filter(row => row.id !== id),
    )
    return deleted === true
  }

  function takeRows(saved: Row[]): void {
    changeRows(rows => {
      const changed = new Map(saved.map(row => [row.id, row]))
      const kept = rows.map(row => {
        const latest = changed.get(row.id)
        changed.delete(row.id)
        return latest ?? row
      })
      return [...changed.values(), ...kept]
    })
  }

  function setRows(next: Row[] | ((rows: Row[]) => Row[])): void {
    state.set({ rows: typeof next === 'function' ? next(state.get().rows) : next })
  }

  return {
    state,
    actions: { refresh, insertRow, updateRow, deleteRow, takeRows, setRows },

    open() {
      let shown: string | null | undefined
      const follow = () => {
        const tenant = readyTenant(requirePhase)
        if (tenant === shown) return
        shown = tenant
        visit.abort()
        visit = new AbortController()
        state.set({ rows: noRows })
        refresh()
      }
      follow()
      const unsubscribe = tenantContext.subscribe(follow)
      return () => {
        unsubscribe()
        visit.abort()
      }
    },
  }
}
