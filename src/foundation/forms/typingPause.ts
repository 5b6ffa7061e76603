const TYPING_PAUSE_MS = 250

/** Waits for the user to stop typing before the server is asked. False when they went on, and ask for something else. */
export async function typingPause(text: string, signal: AbortSignal): Promise<boolean> {
  await new Promise(resolve => setTimeout(resolve, text ? TYPING_PAUSE_MS : 0))
  return !signal.aborted
}
