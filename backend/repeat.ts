/** Does something again and again, with a pause before each time. Gives the function that ends it and waits for what runs. */
export function repeat(pauseMs: number, work: () => Promise<void>, logError: (error: unknown) => void) {
  let stopped = false
  let timer: NodeJS.Timeout
  let running = Promise.resolve()
  const wait = () => {
    if (stopped) return
    timer = setTimeout(() => {
      running = work().catch(logError).then(wait)
    }, pauseMs).unref()
  }
  wait()
  return async () => {
    stopped = true
    clearTimeout(timer)
    await running
  }
}
