import { expect, test } from 'vitest'
import { inPieces } from './inPieces'

const rows = Array.from({ length: 25 }, (_, at) => at)
const lost = { data: null, error: new TypeError('Failed to fetch') }

/** A server that answers the calls as told, and all others with how many rows came. */
function server(replies: Record<number, { data: null; error: unknown }>) {
  const calls: number[][] = []
  const send = async (piece: number[]) => replies[calls.push(piece) - 1] ?? { data: piece.length, error: null }
  return { calls, send }
}

test('rows go through in pieces and in order, and a piece whose answer was lost goes again', async () => {
  const { calls, send } = server({ 1: lost })
  const done: number[] = []
  const sent = await inPieces(rows, send, { size: 10, onDone: count => done.push(count), pauses: [0] })
  expect(sent).toEqual({ answers: [10, 10, 5], rest: [], error: null })
  expect([calls.map(([first]) => first), done]).toEqual([
    [0, 10, 10, 20],
    [10, 20, 25],
  ])
})

test('without a connection the rest comes back, and a refusal is not repeated', async () => {
  const options = { size: 10, pauses: [0, 0] }
  const gone = server({ 1: lost, 2: lost, 3: lost })
  expect(await inPieces(rows, gone.send, options)).toEqual({ answers: [10], rest: rows.slice(10), error: lost.error })
  const refusal = { data: null, error: { code: '42501', message: 'not_allowed' } }
  const refused = server({ 0: refusal })
  expect(await inPieces(rows, refused.send, options)).toMatchObject({ answers: [], rest: rows, error: refusal.error })
  expect(refused.calls).toHaveLength(1)
})
