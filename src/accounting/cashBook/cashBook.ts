import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { untilAnswered } from '../../foundation/backend/lostAnswers'
import type { CashboxMovement, NewRow } from '../../foundation/backend/schema'
import { pagesOf, readServerPages, useServerPage, useTypedText } from '../../foundation/backend/serverPages'
import { sharedTables } from '../../foundation/backend/sharedTables'
import { usePeriodFilter } from '../../foundation/lists/filters/usePeriodFilter'
import type { Sort } from '../../foundation/lists/table/sorting'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { storedFor } from '../storedWords'

/** A movement with the balance behind it. */
export interface CashBookRow extends Omit<CashboxMovement, 'tenant_id'> {
  balance: number
  /** Whether it is a payment that can be taken back by itself, and wasn't yet. */
  goes_back: boolean
}

/** What the chosen rows come to, and what there is in all vaults and banks. */
export interface CashBookSummary {
  count: number
  /** All that moved before the period. */
  opening: number
  incoming: number
  /** Below zero. */
  outgoing: number
  cash: number
  bank: number
}

export interface CashBookPage {
  rows: CashBookRow[]
  count: number
  summary: CashBookSummary
}

export const PAGE_SIZE = 50
const EXPORT_PAGE_SIZE = 5000
const NO_ROWS: object[] = []

const bookPages = pagesOf('cash_book_page')

/** The cash book as its user sees it: a period of it or what a search finds, one page at a time. */
export function useCashBook() {
  const { range, bar } = usePeriodFilter(NO_ROWS, { id: 'cash', initialPeriod: 'all' })
  const [sort, setSort] = useState<Sort>({ key: 'date', dir: 'desc' })
  const { lang } = useLanguage()
  const q = useTypedText(bar.q)
  const question = useMemo(
    () => ({
      p_from: range.from || null,
      p_to: range.to || null,
      // It finds whatever holds one of these lines.
      p_q: q ? [q, ...storedFor(lang, q)].join('\n') : null,
      p_dir: sort.dir,
    }),
    [range, q, lang, sort],
  )
  // Nobody reads the table itself: it holds what this page booked, on whichever screen.
  const booked = useStore(sharedTables.cashbox.state, ({ rows }) => rows)
  return {
    range,
    bar,
    sort,
    setSort,
    ...useServerPage(bookPages, question, { size: PAGE_SIZE, version: booked }),
    readAll: () => readServerPages(bookPages, question, { size: EXPORT_PAGE_SIZE }),
  }
}

export interface NewMovement extends NewRow<'cashbox'> {
  /** The company's own money, between its cash box and the bank. */
  _own?: boolean
}

/** A vault or a bank account, by its name. */
export interface MoneyPlace {
  method: 'cash' | 'bank'
  terminal: string
}

export interface OwnTransfer {
  id: string
  date: string
  amount: number
  ref: string
  from: MoneyPlace
  to: MoneyPlace
}

/** Moves the company's own money from one place to another. Null when it didn't move, which the user was told. */
export const moveOwnMoney = ({ from, to, ...transfer }: OwnTransfer): Promise<CashboxMovement | null> =>
  sharedTables.cashbox.actions.insertRow({ ...transfer, ...to, description: '' }, async () => {
    const { data, error } = await supabase.rpc('move_own_money', {
      p_transfer: {
        ...transfer,
        from_method: from.method,
        from_terminal: from.terminal,
        to_method: to.method,
        to_terminal: to.terminal,
      },
    })
    if (error) throw error
    return data
  })

/** Books money that no document speaks for. Null when it wasn't booked, which the user was told. */
export const addManualTx = ({ _own, ...movement }: NewMovement): Promise<CashboxMovement | null> =>
  sharedTables.cashbox.actions.insertRow(movement, async row => {
    const { data, error } = await untilAnswered(() =>
      supabase.rpc('post_cash_movement', { p_movement: { ...row, _own } }),
    )
    if (error) throw error
    return data
  })
