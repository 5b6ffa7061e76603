import { useLanguage } from '../text/language'
import { OneLine } from './OneLine'

interface TwoLinesProps {
  main: string | null
  more: string
  /** Says how wide the lines grow. */
  className?: string
}

/** What names a record, over what tells more of it. Both begin where the page does, in whatever language they are. */
export function TwoLines({ main, more, className = 'max-w-64' }: TwoLinesProps) {
  const { dir } = useLanguage()
  return (
    <span dir={dir} className="block min-w-0">
      <OneLine text={main ?? ''} className={`font-semibold ${className}`} />
      <OneLine text={more} className={`font-normal text-slate-600 text-xs ${className}`} />
    </span>
  )
}
