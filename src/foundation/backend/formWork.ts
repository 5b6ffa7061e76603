import { useMemo } from 'react'
import { createStore, useStore } from '../store'
import { uid } from '../text/uid'
import { changedFields, isSameContent } from './changedFields'

interface Row {
  id: string | number
}

type Fields = Record<string, unknown>

/** A new record on its way to a table, by which it is known however often it is sent. */
export interface SentRecord {
  id: string
  /** Its table and company. */
  place: string
  /** What was sent so far, the latest last. */
  versions: object[]
  /** At which press of the form around. */
  press: number
}

/** A field that was changed in a form while somebody else stored another value. */
export interface MetChange {
  column: string
  typed: unknown
  stored: unknown
}

/** The record that a form was opened for, where the form knows it, and what its fields held by then. */
export interface EditedRecord {
  row: object | undefined
  entered?: object
  /** The caption of a column's field, and what a value of it reads like; null where another column says the same. */
  describe?: (column: string, value: unknown) => { caption: string; text: string } | null
}

/** What the tables of the page hold, for forms that begin. */
const heldRows = new Map<object, () => Row[]>()

export const holdRows = (source: object, rows: () => Row[]) => heldRows.set(source, rows)
export const releaseRows = (source: object) => heldRows.delete(source)

/** Those whose answer got lost: they may be stored. */
const unanswered = new Set<SentRecord>()

/** What open forms sent without an answer, by its id. */
const inDoubt = createStore<{ ids: ReadonlySet<Row['id']> }>({ ids: new Set() })

/**
 * The rows without those: a form would take its own record, stored by then, for somebody else's that has its code or name.
 */
export function useOthersRows<Listed extends Row>(rows: Listed[]): Listed[] {
  const { ids } = useStore(inDoubt, doubt => doubt)
  return useMemo(() => (rows.some(({ id }) => ids.has(id)) ? rows.filter(({ id }) => !ids.has(id)) : rows), [rows, ids])
}

/** The forms that are being saved, the latest last. */
const saving: FormWork[] = []

export type FormWork = ReturnType<typeof beginWork>

/**
 * What a form writes, from its opening on. Table sources find it by themselves, so that no screen has to hand on ids or
 * to tell what was changed.
 */
export function beginWork(edited?: EditedRecord) {
  const began = new Map([...heldRows].map(([source, rows]) => [source, rows()]))
  /** What the form saved of a record since, and what it was told that others saved. */
  const known = new Map<Row['id'], Fields>()
  const know = (id: Row['id'], fields: Fields) => known.set(id, { ...known.get(id), ...fields })
  /** What it sent of a record without an answer. */
  const doubtful = new Map<Row['id'], Fields>()
  const met: MetChange[] = []
  let captionAt: (value: unknown) => string | undefined = () => undefined

  const work = {
    id: uid(),
    press: 0,
    sent: new Set<SentRecord>(),
    met,
    know,
    /** Of the field for a column, or else of the one field that holds its value. */
    captionOf: (column: string, value: unknown) => edited?.describe?.(column, null)?.caption ?? captionAt(value),

    /** The form is being saved, until the returned function is called. */
    start(captionOfHolder: typeof captionAt = captionAt) {
      captionAt = captionOfHolder
      work.press++
      met.length = 0
      saving.push(work)
      return () => saving.splice(saving.indexOf(work), 1)
    },

    /** All is saved, or the form is closed: what it sent is a record like any other. */
    end() {
      const own = new Set<Row['id']>([...work.sent].map(({ id }) => id))
      inDoubt.set({ ids: new Set([...inDoubt.get().ids].filter(id => !own.has(id))) })
      work.sent.clear()
    },

    /** What was changed of a row, and what it held when the form began; undefined where the page doesn't know the row. */
    changesOf(source: object, id: Row['id'], fields: Fields): { before: Fields; changes: Fields } | undefined {
      const isIt = (row: object) => Reflect.get(row, 'id') === id
      const latest = [...(heldRows.get(source)?.() ?? []), edited?.row ?? {}].find(isIt)
      if (!latest) return undefined
      const first: Fields = { ...(began.get(source)?.find(isIt) ?? latest), ...known.get(id) }
      const moved = Object.entries(changedFields<Fields>(first, { ...latest })).filter(([column]) => column in fields)
      // Some forms show what the page holds, also when that changes.
      const follows = moved.some(([column, value]) => isSameContent(fields[column], value))
      const shown = follows ? { ...latest } : first

      // A field can read otherwise than its column.
      const entered: Fields = { ...edited?.entered, ...known.get(id) }
      const changes = Object.entries(changedFields(shown, fields)).filter(
        ([column, value]) => !(column in entered && isSameContent(entered[column], value)),
      )
      // A form of one field is saved for what it says, though others have moved on from that: the server will tell. One that was
      // opened for a record shows what that held by then, which nobody need mean.
      const isSignature = (column: string) => /_(by|at)$/.test(column)
      const isOneField = Object.keys(fields).filter(column => !isSignature(column)).length === 1
      const saysAsBefore = changes.every(([column]) => isSignature(column))
      const isMeant = isOneField && saysAsBefore && !follows && !edited
      const meant = isMeant ? moved.map(([column]) => [column, fields[column]]) : []
      // Two people can also have changed one field alike: what stands as it began may be untouched, and the server asks.
      const untouched = Object.entries(first).filter(([column, value]) => isSameContent(fields[column], value))
      return {
        before: { ...shown, ...Object.fromEntries(untouched) },
        changes: Object.fromEntries([...changes, ...meant]),
      }
    },

    doubt: (id: Row['id'], sent: Fields) => doubtful.set(id, { ...doubtful.get(id), ...sent }),

    /** Whether this form stored a value itself, though it never heard of it. */
    isOwn: (id: Row['id'], column: string, stored: unknown) => {
      const sent = doubtful.get(id) ?? {}
      return column in sent && isSameContent(sent[column], stored)
    },

    /** Notes what somebody else stored. Whoever has seen it may replace it. */
    meet(id: Row['id'], stored: object, typed: Fields) {
      know(id, { ...stored })
      met.push(...Object.entries(stored).map(([column, value]) => ({ column, typed: typed[column], stored: value })))
    },
  }
  return work
}

/** The form whose save writes this. */
export const formAtWork = (): FormWork | undefined => saving.at(-1)

/**
 * The record under which something new is sent. What was sent before without an answer goes by the same id: by what it
 * says, as long as the page doesn't show it, or because its form has sent nothing else.
 */
export function recordToSend(
  place: string,
  record: object,
  isShown: (id: string) => boolean,
  ownId?: string,
): SentRecord {
  // With two forms at once nobody can tell whose it is.
  const form = saving.length === 1 ? saving[0] : undefined
  const ofForm = [...(form?.sent ?? [])].filter(one => one.place === place && one.press !== form?.press)
  const lost = [...unanswered].filter(one => one.place === place && !isShown(one.id))
  const lostOfForm = ofForm.filter(one => unanswered.has(one))
  const again =
    [...ofForm, ...lost].find(({ id, versions }) => (ownId ? id === ownId : isSameContent(versions.at(-1), record))) ??
    (!ownId && lostOfForm.length === 1 ? lostOfForm[0] : undefined)

  const sent = again ?? { id: ownId ?? uid(), place, versions: [], press: 0 }
  sent.versions.push(record)
  sent.press = form?.press ?? 0
  unanswered.delete(sent)
  form?.sent.add(sent)
  return sent
}

/** Keeps the id of a record for the next press. */
export function answerLost(sent: SentRecord): void {
  unanswered.add(sent)
  if (formAtWork()?.sent.has(sent)) inDoubt.set({ ids: new Set([...inDoubt.get().ids, sent.id]) })
}

/** Whether a row is an earlier version of a record, without what was changed in it since. */
export const lacksChanges = (row: object, record: SentRecord): boolean =>
  Object.entries(changesSince(record)).some(
    ([column, latest]) =>
      !isSameContent(Reflect.get(row, column), latest) &&
      record.versions.some(version => isSameContent(Reflect.get(row, column), Reflect.get(version, column))),
  )

/** What was changed of a record since it was sent before. */
export const changesSince = ({ versions }: SentRecord): Fields =>
  Object.assign({}, ...versions.slice(0, -1).map(before => changedFields(before, versions.at(-1) ?? {})))
