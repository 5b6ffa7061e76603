/** Keeps a slow answer from replacing that of a later question, where the same is asked again and again. */
export function answersInOrder() {
  let asked = 0
  let answered = 0
  let failedBefore = false
  return {
    /**
     * Begins a question. What it gives says whether the answer still counts: it does as long as no later one came. A
     * failure also waits for a question that is on its way, but two of them are told: there can always be another one.
     */
    ask(): (failed: boolean) => boolean {
      const turn = ++asked
      return failed => {
        if (turn < answered) return false
        const waits = failed && turn < asked && !failedBefore
        failedBefore = failed
        if (waits) return false
        answered = turn
        return true
      }
    },
    /** Drops the answers that are still on their way. */
    forget(): void {
      answered = ++asked
    },
  }
}
