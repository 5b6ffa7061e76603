import { StackedBar } from '../../foundation/dashboard/StackedBar'
import { useLanguage } from '../../foundation/text/language'
import { formatRiyals } from '../../foundation/text/numbers'
import type { debtSums } from './agingSummary'
import { agingText } from './texts'

/** What customers owe, by its age. */
export function DebtAges({ buckets }: Pick<ReturnType<typeof debtSums>, 'buckets'>) {
  const { lang } = useLanguage()
  return (
    <StackedBar
      buckets={buckets.map(({ name, value }) => ({ name: agingText(lang, name), value }))}
      fmt={formatRiyals}
    />
  )
}
