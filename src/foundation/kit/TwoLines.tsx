import type { CSSProperties } from 'react'
import { useLanguage } from '../text/language'
import { OneLine } from './OneLine'

interface TwoLinesProps {
  main: string | null
  more: string
  /** How wide a full column leaves them at least, in rem. */
  atLeast?: number
}

/**
 * Breaks, so that its column may get narrower than the text, and shows the first line alone, with the dots below it. The
 * card of a phone has room for all of it.
 */
const shrinksCls =
  'max-md:*:wrap-anywhere *:whitespace-normal md:*:line-clamp-1 md:*:-mb-0.5 md:*:break-all md:*:overflow-hidden! md:*:pb-0.5 max-md:ltr:*:text-left max-md:rtl:*:text-right'

/**
 * What names a record, over what tells more of it. Both begin where the page does, in whatever language they are, and take
 * the room that their column has.
 */
export function TwoLines({ main, more, atLeast = 16 }: TwoLinesProps) {
  const { dir } = useLanguage()
  const letters = Math.max(main?.length ?? 0, more.length)
  const room = { '--room': `min(${atLeast}rem, ${letters * 0.62}em)` } as CSSProperties
  return (
    <span dir={dir} style={room} className="block min-w-0 md:min-w-(--room)">
      <OneLine text={main ?? ''} className={`font-semibold ${shrinksCls}`} />
      <OneLine text={more} className={`font-normal text-slate-600 text-xs ${shrinksCls}`} />
    </span>
  )
}
