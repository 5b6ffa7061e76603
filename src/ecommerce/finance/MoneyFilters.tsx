import { useState } from 'react'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { PeriodFields } from '../../foundation/lists/filters/PeriodFields'
import { todayISO } from '../../foundation/text/dates'
import { StoreSelect } from '../StoreSelect'
import { storeTable } from '../storeTables'
import { useFinanceText } from './texts'

/** This month up to today, in all stores. */
const thisMonth = () => {
  const to = todayISO()
  return { from: `${to.slice(0, 8)}01`, to, store: '' }
}

/** The period and the store that figures are asked for; an empty end is open. */
export function useMoneyFilters() {
  const [filters, setFilters] = useState(thisMonth)
  const { from, to, store } = filters
  return { filters, setFilters, question: { p_from: from || null, p_to: to || null, p_store: store || null } }
}

/** Figures stay until those of another period or store are there, and so does what they were asked by. */
export function useStanding<Figures, Filters>(figures: Figures | null, filters: Filters) {
  const [standing, setStanding] = useState({ figures, filters })
  if (figures === null || (figures === standing.figures && filters === standing.filters)) return standing
  const latest = { figures, filters }
  setStanding(latest)
  return latest
}

type MoneyFiltersProps = Omit<ReturnType<typeof useMoneyFilters>, 'question'> & { id: string }

export function MoneyFilters({ id, filters, setFilters }: MoneyFiltersProps) {
  const text = useFinanceText()
  const { rows: stores } = useKeptTable(storeTable)
  return (
    <div className="flex flex-wrap items-center gap-2">
      <PeriodFields id={id} period={filters} onChange={period => setFilters({ ...filters, ...period })} />
      <StoreSelect
        data-testid={`${id}-store`}
        none={text('all_stores')}
        stores={stores}
        value={filters.store}
        onChoose={store => setFilters({ ...filters, store })}
      />
    </div>
  )
}
