/*
 * Holds the chosen period mode and year, loads the profit and loss figures for the days they
 * cover, and passes all of it to the screen, offering a retry only after a failure that left no
 * figures.
 */
import { useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { todayISO } from '../../foundation/text/dates'
import { cycleDays, type PeriodMode } from './cycleColumns'
import { ProfitLossScreen } from './ProfitLossScreen'

export function ProfitLossMount() {
  const [mode, setMode] = useState<PeriodMode>('monthly')
  const [year, setYear] = useState(() => Number(todayISO().slice(0, 4)))
  const { figures, failed, retry } = useFigures('profit_and_loss', cycleDays(mode, year))
  return (
    <ProfitLossScreen
      mode={mode}
      onMode={setMode}
      year={year}
      onYear={setYear}
      figures={figures}
      onRetry={failed && !figures ? retry : undefined}
    />
  )
}
