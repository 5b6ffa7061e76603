import { useDeferredValue, useEffect, useMemo, useState } from 'react'
import { textOf } from '../text/numbers'
import { plain } from '../text/textSearch'
import { type DateRange, inRange, type PeriodPreset, periodRange } from './periods'
import { type SearchFields, type SearchText, searchTest, searchText } from './recordSearch'

interface PeriodFilterOptions extends SearchFields {
  /** Root of the test ids of the bar. */
  id: string
  dateKey?: string
  initialPeriod?: PeriodPreset
  /** The party's box takes parts of words as well, in any case. */
  findsParts?: boolean
}

/** What a `FilterBar` shows and changes. */
export interface FilterBarState extends DateRange {
  id: string
  period: PeriodPreset
  setPeriod: (period: PeriodPreset) => void
  setFrom: (date: string) => void
  setTo: (date: string) => void
  party: string
  setParty: (party: string) => void
  parties: string[]
  q: string
  setQ: (query: string) => void
}

export interface PeriodFilterState<Row> {
  filtered: Row[]
  range: DateRange
  bar: FilterBarState
}

/** The records of a period, of one party and of a search, with the bar that chooses them. */
export function usePeriodFilter<Row extends object>(rows: Row[], options: PeriodFilterOptions): PeriodFilterState<Row> {
  const { id, dateKey = 'date', partyKey = 'customer_name', totalKey, textKeys, initialPeriod = 'year' } = options
  const { findsParts = false } = options
  const [period, setPeriod] = useState(initialPeriod)
  const [from, setFrom] = useState('')
  const [to, setTo] = useState('')
  const [party, setParty] = useState('')
  const [q, setQ] = useState('')

  // The boxes follow every keystroke at once, a long list as soon as there is time.
  const searched = useDeferredValue(q)
  const chosenParty = useDeferredValue(party)

  const range = useMemo(() => periodRange(period, { from, to }), [period, from, to])

  const parties = useMemo(
    () => [...new Set(rows.map(row => textOf(Reflect.get(row, partyKey))))].filter(Boolean).sort(),
    [rows, partyKey],
  )

  const textFields = textKeys?.join('\n')
  const searchTexts = useMemo(() => {
    const fields = { partyKey, totalKey, textKeys: textFields?.split('\n') }
    let texts: SearchText[] | undefined
    return () => {
      texts ??= rows.map(row => searchText(row, fields))
      return texts
    }
  }, [rows, partyKey, totalKey, textFields])

  // Ready before the first keystroke, which would wait for a long list.
  useEffect(() => {
    const pause = setTimeout(searchTexts, 300)
    return () => clearTimeout(pause)
  }, [searchTexts])

  const filtered = useMemo(() => {
    const isFound = searchTest(searched)
    const wanted = plain(chosenParty.trim())
    const isParty = (name: string) => (findsParts ? plain(name).includes(wanted) : name === chosenParty)
    const texts = searched.trim() ? searchTexts() : undefined
    return rows.filter(
      (row, at) =>
        inRange(Reflect.get(row, dateKey), range) &&
        (!chosenParty || isParty(textOf(Reflect.get(row, partyKey)))) &&
        (!texts || isFound(texts[at])),
    )
  }, [rows, searchTexts, searched, range, chosenParty, dateKey, partyKey, findsParts])

  return {
    filtered,
    range,
    bar: { id, period, setPeriod, from, to, setFrom, setTo, party, setParty, parties, q, setQ },
  }
}
