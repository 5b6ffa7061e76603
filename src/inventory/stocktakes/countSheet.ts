import { failureReason } from '../../foundation/forms/saveMessages'
import { recall, remember } from '../../foundation/remember'
import { createStore } from '../../foundation/store'
import type { CountLine, SentCount } from './jsonColumns'
import type { StocktakeSteps } from './stocktakeSteps'

/** A count that the server doesn't have yet. */
export interface TypedCount {
  /** As it stands in its field. */
  text: string
  /** The stored count that its counter saw there before: another one is a colleague's. */
  known: number | null
  /** What was sent of it last: stored, it is one's own, also where the answer was lost. */
  sent?: number | null
}

/** By the item's id. */
type TypedCounts = Readonly<Record<string, TypedCount>>

export interface SheetState {
  /** Null until they were read. */
  lines: CountLine[] | null
  typed: TypedCounts
  sending: boolean
  /** Why the last exchange with the server failed. */
  failure: string | null
  /** Somebody approved the sheet. */
  ended: boolean
}

const SEND_AFTER_MS = 1500
/** Never between two keys: a scanner may be typing a barcode into a count. */
const KEY_PAUSE_MS = 300
const RETRY_AFTER_MS = 5000
const ASK_EVERY_MS = 10_000

const draftKey = (id: string) => `stocktake:${id}`

/** Whether this device holds counts that were never sent. */
export const hasDraft = (id: string): boolean => recall(draftKey(id)) !== null

function draftOf(id: string): TypedCounts {
  try {
    return JSON.parse(recall(draftKey(id)) ?? '{}')
  } catch {
    return {}
  }
}

/** The number that a text stands for; undefined for the beginning of one. */
function countOf({ text }: TypedCount): number | null | undefined {
  if (text === '') return null
  const count = Number(text)
  return Number.isFinite(count) && count <= 1e12 ? count : undefined
}

/** A line as its counter sees it, typed or stored. */
export function shownLine(line: CountLine, typed: TypedCount | undefined): CountLine {
  const counted = typed && countOf(typed)
  return counted === undefined ? line : { ...line, counted_qty: counted }
}

/** Whether a colleague has stored another count than the one typed here, since its counter last saw the line. */
export const isContested = (line: CountLine, typed: TypedCount | undefined): boolean =>
  typed !== undefined && line.counted_qty !== typed.known && line.counted_qty !== countOf(typed)

/** What of the typed counts the server still has to learn, now that it holds these lines. */
function stillTyped(typed: TypedCounts, lines: CountLine[]): TypedCounts {
  const left: Record<string, TypedCount> = {}
  for (const { item_id, counted_qty } of lines) {
    const count = typed[item_id]
    if (!count || countOf(count) === counted_qty) continue
    left[item_id] = count.sent === counted_qty ? { text: count.text, known: counted_qty } : count
  }
  return left
}

function withChanged(lines: CountLine[], changed: CountLine[]): CountLine[] {
  if (changed.length === 0) return lines
  const latest = new Map(changed.map(line => [line.item_id, line]))
  return lines.map(line => latest.get(line.item_id) ?? line)
}

/**
 * A sheet while it is counted. Whatever is typed is kept on this device at once and sent soon after, again and again until
 * the server has it; meanwhile what colleagues count comes in.
 */
export function countSheet(id: string, by: string, server: Pick<StocktakeSteps, 'read' | 'count'>) {
  const state = createStore<SheetState>({
    lines: null,
    typed: draftOf(id),
    sending: false,
    failure: null,
    ended: false,
  })
  let since = ''
  let isOpen = false
  let running: Promise<void> | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let due = Number.POSITIVE_INFINITY
  let lastKeyAt = 0

  function setTyped(typed: TypedCounts) {
    remember(draftKey(id), Object.keys(typed).length > 0 ? JSON.stringify(typed) : null)
    state.set({ typed })
  }

  function unsent(): SentCount[] {
    const { lines, typed } = state.get()
    return (lines ?? []).flatMap(line => {
      const count = typed[line.item_id]
      const counted = count && countOf(count)
      if (counted === undefined || isContested(line, count)) return []
      return [{ item_id: line.item_id, counted_qty: counted, known: count.known }]
    })
  }

  async function exchange(): Promise<void> {
    const { lines, typed, failure } = state.get()
    // After a failure it is asked first what arrived.
    const sent = failure === null ? unsent() : []
    if (sent.length > 0) {
      const marked = sent.map(({ item_id, counted_qty }) => [item_id, { ...typed[item_id], sent: counted_qty }])
      setTyped({ ...typed, ...Object.fromEntries(marked) })
      state.set({ sending: true })
    }
    try {
      const answer = await (lines ? server.count(id, sent, by, since) : server.read(id))
      since = answer.moment
      const ended = answer.status === 'approved'
      const latest = lines && !ended ? withChanged(lines, answer.lines) : answer.lines
      setTyped(stillTyped(state.get().typed, latest))
      state.set({ lines: latest, failure: null, ended })
    } catch (error) {
      state.set({ failure: failureReason(error) })
    }
    state.set({ sending: false })
  }

  /** Sends what was typed and asks what others counted; one exchange follows the other. */
  function sync(): Promise<void> {
    clearTimeout(timer)
    due = Number.POSITIVE_INFINITY
    running ??= exchange().finally(() => {
      running = undefined
      const { failure, lines } = state.get()
      plan(failure ? RETRY_AFTER_MS : lines && unsent().length > 0 ? SEND_AFTER_MS : ASK_EVERY_MS)
    })
    return running
  }

  function plan(waitMs: number) {
    const at = Date.now() + waitMs
    if (!isOpen || state.get().ended || running || at >= due) return
    clearTimeout(timer)
    due = at
    timer = setTimeout(() => {
      due = Number.POSITIVE_INFINITY
      const pause = lastKeyAt + KEY_PAUSE_MS - Date.now()
      if (pause > 0) plan(pause)
      else sync()
    }, waitMs)
  }

  const lineOf = (itemId: string) => state.get().lines?.find(line => line.item_id === itemId)

  return {
    state,
    sync,

    /** Keeps the sheet up to date until the returned function is called. */
    open() {
      isOpen = true
      sync()
      window.addEventListener('online', sync)
      document.addEventListener('visibilitychange', sync)
      return () => {
        isOpen = false
        clearTimeout(timer)
        window.removeEventListener('online', sync)
        document.removeEventListener('visibilitychange', sync)
        if (state.get().ended) remember(draftKey(id), null)
        else if (unsent().length > 0) sync()
      }
    },

    type(itemId: string, text: string) {
      const { typed } = state.get()
      const before = typed[itemId]
      const known = lineOf(itemId)?.counted_qty ?? null
      setTyped({ ...typed, [itemId]: before ? { ...before, text } : { text, known } })
      lastKeyAt = Date.now()
      plan(SEND_AFTER_MS)
    },

    /** Puts back what stood in a field before a scanner typed into it. */
    restore(itemId: string, before: TypedCount | undefined) {
      const { [itemId]: _, ...others } = state.get().typed
      setTyped(before ? { ...others, [itemId]: before } : others)
    },

    /** Decides between the count typed here and a colleague's. */
    settle(itemId: string, keep: 'mine' | 'theirs') {
      const { [itemId]: mine, ...others } = state.get().typed
      const known = lineOf(itemId)?.counted_qty ?? null
      setTyped(keep === 'mine' ? { ...others, [itemId]: { ...mine, known } } : others)
      plan(0)
    },
  }
}

export type CountSheet = ReturnType<typeof countSheet>

/** Sends what was typed on this device and never arrived; false when some of it still can't. */
export async function sendDraft(id: string, by: string, server: Pick<StocktakeSteps, 'read' | 'count'>) {
  if (!hasDraft(id)) return true
  const sheet = countSheet(id, by, server)
  await sheet.sync()
  await sheet.sync()
  return !hasDraft(id)
}
