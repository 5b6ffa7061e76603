import { createStore } from '../foundation/store'

/**
 * How money leaves: out of the cash box, or from a bank account where the company has several. None does for an advance that
 * was paid before the company's books began.
 */
export interface Payout {
  method: 'cash' | 'bank' | 'before_books'
  terminal: string
}

interface Question {
  amount: number
  /** Null when the user thought better of it. */
  answer: (payout: Payout | null) => void
}

/** What the page asks of whoever has the last word on an advance. */
export const payoutQuestion = createStore<{ asked: Question | null }>({ asked: null })

/** Asks how an advance is paid, which happens with its approval. */
export const askPayout = (amount: number): Promise<Payout | null> =>
  new Promise(resolve => {
    const answer = (payout: Payout | null) => {
      payoutQuestion.set({ asked: null })
      resolve(payout)
    }
    payoutQuestion.set({ asked: { amount, answer } })
  })
