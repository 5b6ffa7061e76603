const TYPING_PAUSE_MS = 250

/** Waits for the user to stop typing before the server is asked. False when they went on, and ask for something else. */
export async function typingPause(text: string, signal: AbortSignal): Promise<boolean> {
  await new Promise(resolve => setTimeout(resolve, text ? TYPING_PAUSE_MS : 0))
  return !signal.aborted
}

interface Question<Row> {
  abortSignal(signal: AbortSignal): PromiseLike<{ data: Row[] | null; error: unknown }>
}

/** What the server finds for a typed text. It looks once the user stops typing. */
export async function findTyped<Row>(text: string, signal: AbortSignal, ask: () => Question<Row>): Promise<Row[]> {
  if (!(await typingPause(text, signal))) return []
  const { data, error } = await ask().abortSignal(signal)
  if (error) throw error
  return data ?? []
}
