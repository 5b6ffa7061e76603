import type { ReactNode } from 'react'
import { useFigures } from '../../foundation/backend/useFigures'
import { Segments } from '../../foundation/kit/Segments'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { useLanguage } from '../../foundation/text/language'
import type { ReportTabProps } from '../reportTab'
import { balanceText } from './texts'

interface BalanceSourceProps extends Pick<ReportTabProps, 'choices' | 'choose'> {
  id: string
  journal: ReactNode
  derived: ReactNode
}

/** A report by the journal where there is one, or by the documents alone. One choice holds for all of them. */
export function BalanceSource({ id, choices, choose, journal, derived }: BalanceSourceProps) {
  const { lang } = useLanguage()
  const { figures: hasJournal, failed } = useFigures('has_journal', {})
  if (hasJournal === null && !failed) return <ScreenLoading />

  return (
    <div className="grid grid-cols-1 gap-3">
      {hasJournal && (
        <div data-testid={`${id}-source`} className="flex">
          <Segments
            label={balanceText(lang, 'source')}
            testId={`${id}-src`}
            options={[
              { key: 'journal', label: balanceText(lang, 'from_journal') },
              { key: 'derived', label: balanceText(lang, 'derived') },
            ]}
            selected={choices.tbSource}
            onSelect={tbSource => choose({ tbSource })}
          />
        </div>
      )}
      {hasJournal && choices.tbSource === 'journal' ? journal : derived}
    </div>
  )
}
