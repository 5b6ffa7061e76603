export interface ThreadMessage {
  id: string
  body: string
  at: string
  mine: boolean
}

/** The messages of two colleagues, from one of them on. */
export interface Talk {
  items: ThreadMessage[]
  /** There are earlier ones. */
  more?: boolean
}

/** The latest messages, behind the earlier ones that were looked up, unless some are missing between them. */
export function withLatest(known: Talk | null, latest: Talk): Talk {
  const place = known?.items.findIndex(({ id }) => id === latest.items[0]?.id) ?? -1
  if (!known || place < 0) return latest
  return { items: [...known.items.slice(0, place), ...latest.items], more: known.more }
}

/** With those before the one that was first by then. */
export const withEarlier = (known: Talk | null, earlier: Talk, first: string): Talk | null =>
  known?.items[0]?.id === first ? { items: [...earlier.items, ...known.items], more: earlier.more } : known
