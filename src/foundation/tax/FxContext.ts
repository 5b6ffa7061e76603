import { createContext } from 'react'
import type { StoredRate } from './currency'

type NewRate = Required<Pick<StoredRate, 'currency_code' | 'rate' | 'rate_date' | 'source'>>

interface FxContextValue {
  /** The company's database knows foreign currencies. */
  enabled: boolean
  /** The latest first. */
  rates: readonly StoredRate[]
  saveRate: (rate: NewRate) => Promise<unknown>
}

export const FxContext = createContext<FxContextValue>({ enabled: false, rates: [], saveRate: async () => null })
