import { untilAnswered } from './lostAnswers'

interface PiecesOptions {
  /** Rows in a request. */
  size?: number
  /** Hears after each piece how many rows are through. */
  onDone?: (done: number) => void
  /** How long to wait before a piece is sent again whose answer was lost. */
  pauses?: number[]
}

/**
 * Sends what is too much for one request, a piece after the other. A lost answer doesn't spoil it: its piece is sent again,
 * so the server must take the same rows twice without harm. What can't be sent comes back as `rest`, with the reason, and
 * the caller can go on from there.
 */
export async function inPieces<Row, Answer>(
  rows: readonly Row[],
  send: (piece: Row[]) => PromiseLike<{ data: Answer | null; error: unknown }>,
  { size = 1000, onDone, pauses }: PiecesOptions = {},
): Promise<{ answers: Answer[]; rest: Row[]; error: unknown }> {
  const answers: Answer[] = []
  for (let done = 0; done < rows.length; done += size) {
    const piece = rows.slice(done, done + size)
    const { data, error } = await untilAnswered(() => send(piece), pauses)
    if (error || data === null) return { answers, rest: rows.slice(done), error: error ?? new Error('empty') }
    answers.push(data)
    onDone?.(Math.min(rows.length, done + size))
  }
  return { answers, rest: [], error: null }
}
