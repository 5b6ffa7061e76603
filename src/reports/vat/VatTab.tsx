import { useEffect, useState } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { NotLoaded } from '../../foundation/kit/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/ScreenLoading'
import { todayISO } from '../../foundation/text/dates'
import type { ReportTabProps } from '../reportTab'
import { quarterOf, quarterRange } from './quarters'
import { VatPeriodPicker } from './VatPeriodPicker'
import { VatReturn } from './VatReturn'

/** The VAT return of a quarter, from its documents. */
export function VatTab({ period, setPeriod, output, buttons }: ReportTabProps) {
  const today = todayISO()
  const [choice, setChoice] = useState(() => ({
    ...{ custom: false, year: Number(today.slice(0, 4)), quarter: quarterOf(today) ?? 1 },
  }))
  const shown = (!choice.custom && quarterRange(choice.year, choice.quarter)) || period
  const { figures, failed, retry } = useFigures('vat_return', { p_from: shown.from || null, p_to: shown.to || null })

  // The other reports follow.
  const apart = shown.from !== period.from || shown.to !== period.to
  useEffect(() => {
    if (apart) setPeriod(shown)
  })

  return (
    <div className="grid grid-cols-1 gap-4">
      <VatPeriodPicker choice={choice} onChoice={setChoice} period={shown} setPeriod={setPeriod} today={today}>
        {buttons}
      </VatPeriodPicker>
      {figures ? (
        <VatReturn period={shown} figures={figures} output={output} />
      ) : failed ? (
        <NotLoaded id="vat" onRetry={retry} />
      ) : (
        <ScreenLoading />
      )}
    </div>
  )
}
