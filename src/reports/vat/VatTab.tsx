import { useEffect, useState } from 'react'
import { quarterOf, quarterRange } from '../../foundation/tax/quarters'
import { todayISO } from '../../foundation/text/dates'
import { ReportFigures } from '../ReportFigures'
import type { ReportTabProps } from '../reportTab'
import { useReport } from '../useReport'
import { VatPeriodPicker } from './VatPeriodPicker'
import { VatReturn } from './VatReturn'

/** The VAT return of a quarter, from its documents. */
export function VatTab(props: Pick<ReportTabProps, 'period' | 'setPeriod' | 'output' | 'buttons'>) {
  const { period, setPeriod, output, buttons } = props
  const today = todayISO()
  const [choice, setChoice] = useState(() => ({
    custom: false,
    year: Number(today.slice(0, 4)),
    quarter: quarterOf(today) ?? 1,
  }))
  const shown = (!choice.custom && quarterRange(choice.year, choice.quarter)) || period
  const vat = useReport('vat_return', shown)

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
      <ReportFigures id="vat" report={vat}>
        {answer => <VatReturn {...answer} output={output} />}
      </ReportFigures>
    </div>
  )
}
