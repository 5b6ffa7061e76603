import { isOutage, noteAnswer, unansweredSteps } from '../forms/saveMessages'
import { uid } from '../text/uid'

/**
 * What may be done already isn't told as failed: where no answer comes, the same goes out again. So the server must take it
 * twice without harm.
 */
export async function untilAnswered<Answer extends { error: unknown }>(
  send: () => PromiseLike<Answer>,
  pauses = [1000, 3000],
): Promise<Answer> {
  let answer = await send()
  for (const pause of pauses) {
    if (!answer.error || !isOutage(answer.error)) break
    await new Promise(resolve => setTimeout(resolve, pause))
    answer = await send()
  }
  noteAnswer(answer.error)
  return answer
}

/** Under which id a step makes something of a record, as long as no answer told that it did. */
const made = new Map<string, string>()

/** Has a step make something of a record. Another press after a lost answer asks for the same one. */
export async function untilMade<Answer extends { error: unknown }>(
  record: string,
  send: (id: string) => PromiseLike<Answer>,
  newId = uid,
): Promise<Answer> {
  const id = made.get(record) ?? newId()
  made.set(record, id)
  const answer = await untilAnswered(() => send(id))
  if (!answer.error || !isOutage(answer.error)) made.delete(record)
  return answer
}

/** Hands a step on to whoever shows what came of it. */
export type TakeStep = <Done>(step: Promise<Done>) => Promise<Done>

/**
 * Waits for a step and shows what came of it, also of one that was refused: somebody else may have been first. One without
 * an answer moves nothing: who reads that he shall try again presses the same place, and would hit another record there.
 */
export async function thenShow<Done>(step: Promise<Done>, show: () => unknown): Promise<Done> {
  const before = unansweredSteps
  const done = await step
  if (unansweredSteps === before) await show()
  return done
}
