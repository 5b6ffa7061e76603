/** Keeps a slow answer from replacing that of a later question, where the same is asked again and again. */
export function answersInOrder() {
  let asked = 0
  let answered = 0
  return {
    /** Begins a question. What it gives says whether the answer still counts: it does as long as no later one came. */
    ask(): () => boolean {
      const turn = ++asked
      return () => {
        if (turn < answered) return false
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
