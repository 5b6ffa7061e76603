import { createStore } from '../foundation/store'

/**
 * How money leaves: out of the cash box, or from a bank account where the company has several. None does for an advance that
 * was paid before the company's books began.
 */
export interface Payout {
  method: 'cash' | 'bank' | 'before_books'
  terminal: string
}

export interface PayoutQuestion {
  /** Who gets it. Without an id he is in no register. */
  to: { id: string | null; name: string | null }
  amount: number
  /** Null when the user thought better of it. */
  answer: (payout: Payout | null) => void
}

/** What the page asks of whoever has the last word on an advance. */
export const payoutQuestion = createStore<{ asked: PayoutQuestion | null }>({ asked: null })

/** Asks how an advance is paid, which happens with its approval. */
export const askPayout = (to: PayoutQuestion['to'], amount: number): Promise<Payout | null> =>
  new Promise(resolve => {
    const answer = (payout: Payout | null) => {
      payoutQuestion.set({ asked: null })
      resolve(payout)
    }
    payoutQuestion.set({ asked: { to, amount, answer } })
  })
