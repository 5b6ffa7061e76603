import type { ReactNode } from 'react'
import { NotLoaded } from '../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../foundation/kit/screens/ScreenLoading'
import type { Report, ReportAnswer } from './useReport'

interface ReportFiguresProps<Figures> {
  id: string
  report: Report<Figures>
  children: (answer: ReportAnswer<Figures>) => ReactNode
}

/** A report as soon as its figures are there, paler while they are those of the period before. */
export function ReportFigures<Figures>({ id, report, children }: ReportFiguresProps<Figures>) {
  const { answer, stale, onRetry } = report
  if (!answer) return onRetry ? <NotLoaded id={id} onRetry={onRetry} /> : <ScreenLoading />
  return (
    <div aria-busy={stale} className="grid grid-cols-1 gap-3 transition-opacity aria-busy:opacity-50">
      {children(answer)}
    </div>
  )
}
