import type { PlatformBankLine } from '../../../foundation/backend/schema'
import type { BookEntry, MatchCandidates, OpenLine } from './jsonColumns'

export const WINDOW_DAYS = 3

type Kind = PlatformBankLine['entry_kind']

/** The payment or expense that a line most likely is. */
export interface MatchSuggestion {
  kind: Kind
  score: number
  entry: BookEntry
}

interface Candidate extends MatchSuggestion {
  /** In the order in which the entries came. */
  place: number
  free: boolean
}

const dayOf = (date: string) => Date.parse(date.slice(0, 10)) / 86_400_000
const plain = (text: string | null) => (text ?? '').trim().toLowerCase()

/** Finds those of some words that stand inside a text, without comparing it with each of them. */
function wordsInside(words: ReadonlySet<string>) {
  const head = [...words].reduce((shortest, { length }) => Math.min(shortest, length), 3)
  const lengths = new Map<string, Set<number>>()
  for (const word of words) {
    const beginning = word.slice(0, head)
    lengths.set(beginning, (lengths.get(beginning) ?? new Set()).add(word.length))
  }
  return (text: string): string[] => {
    const found = new Set<string>()
    for (let at = 0; at < text.length; at++) {
      for (const length of lengths.get(text.slice(at, at + head)) ?? []) {
        const part = text.slice(at, at + length)
        if (words.has(part)) found.add(part)
      }
    }
    return [...found]
  }
}

const ANY = ['*']
const NO_REFERENCE = ['is ']

/**
 * The pairs of open lines and free entries of the same amount (or of what credit notes left of it), the surest first: a day between them takes 10 from 100, one
 * reference inside the other adds 40, the customer's mailbox in the line's description 15. References that differ are borne
 * with on the same day only. Each entry is suggested once; of pairs that are equally sure, the first line's first.
 */
export function suggestMatches({ lines, revenue, expenses }: MatchCandidates): Map<string, MatchSuggestion> {
  const entries = [
    ...revenue.map(({ reference, tenant_email, rest = 0, ...entry }) => ({
      kind: 'revenue' as const,
      entry: { ...entry, name: tenant_email },
      reference: plain(reference),
      amounts: rest > 0 && rest !== entry.amount ? [entry.amount, rest] : [entry.amount],
      mailbox: plain(tenant_email).split('@')[0],
    })),
    ...expenses.map(({ ref, vendor, description, ...entry }) => ({
      kind: 'expense' as const,
      entry: { ...entry, name: vendor ?? description },
      reference: plain(ref),
      amounts: [entry.amount],
      mailbox: '',
    })),
  ]
  const open = lines.map(line => ({
    id: line.id,
    kind: kindOf(line),
    amount: Math.abs(line.amount),
    day: dayOf(line.line_date),
    reference: plain(line.reference),
    description: plain(line.description),
  }))
  const wordsOf = (words: string[]) => wordsInside(new Set(words.filter(Boolean)))
  const linesInside = wordsOf(open.map(({ reference }) => reference))
  const entriesInside = wordsOf(entries.map(({ reference }) => reference))
  const mailboxesInside = wordsOf(entries.map(({ mailbox }) => (mailbox.length > 2 ? mailbox : '')))

  // Entries stand under all that a line can look for. So it finds its own at once, however many cost the same.
  const shelves = new Map<string, Candidate[]>()
  const shelfOf = (kind: Kind, amount: number, day: number, reference: string, mailbox: string) =>
    [kind, Math.round(amount * 100), day, reference, mailbox].join('\n')
  for (const [place, { kind, entry, amounts, reference, mailbox }] of entries.entries()) {
    const candidate: Candidate = { kind, entry, place, score: 0, free: true }
    const references = [...ANY, `is ${reference}`, ...linesInside(reference).map(part => `has ${part}`)]
    for (const amount of amounts) {
      for (const reference of references) {
        for (const name of mailbox ? [...ANY, mailbox] : ANY) {
          const key = shelfOf(kind, amount, dayOf(entry.date), reference, name)
          const shelf = shelves.get(key)
          if (shelf) shelf.push(candidate)
          else shelves.set(key, [candidate])
        }
      }
    }
  }
  // Its first free entry; those before it are gone for good.
  const firstFree = (key: string): Candidate | undefined => {
    const shelf = shelves.get(key)
    if (!shelf) return undefined
    const free = shelf.findIndex(({ free }) => free)
    shelf.splice(0, free < 0 ? shelf.length : free)
    return shelf[0]
  }

  const seekers = open.map(line => ({
    ...line,
    references: line.reference
      ? [`has ${line.reference}`, ...entriesInside(line.reference).map(part => `is ${part}`)]
      : [],
    mailboxes: mailboxesInside(line.description),
  }))
  const suggestions = new Map<string, MatchSuggestion>()
  for (const { score, distance, byReference, byMailbox } of LEVELS) {
    for (const { id, kind, amount, day, reference, references, mailboxes } of seekers) {
      if (suggestions.has(id)) continue
      const unreferenced = distance > 0 && reference ? NO_REFERENCE : ANY
      let best: Candidate | undefined
      for (const word of byReference ? references : unreferenced) {
        for (const mailbox of byMailbox ? mailboxes : ANY) {
          for (const near of distance ? [day - distance, day + distance] : [day]) {
            const found = firstFree(shelfOf(kind, amount, near, word, mailbox))
            if (found && !(best && best.place < found.place)) best = found
          }
        }
      }
      if (!best) continue
      best.free = false
      suggestions.set(id, { kind, score, entry: best.entry })
    }
  }
  return suggestions
}

const kindOf = ({ amount }: OpenLine): Kind => (amount > 0 ? 'revenue' : 'expense')

/** All ways to be sure of a pair, the surest first; no two have the same score. */
const LEVELS = Array.from({ length: WINDOW_DAYS + 1 }, (_, distance) =>
  [true, false].flatMap(byReference =>
    [true, false].map(byMailbox => ({
      distance,
      byReference,
      byMailbox,
      score: 100 - 10 * distance + (byReference ? 40 : 0) + (byMailbox ? 15 : 0),
    })),
  ),
)
  .flat()
  .sort((a, b) => b.score - a.score)
