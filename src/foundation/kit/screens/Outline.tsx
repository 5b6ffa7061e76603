import { useLanguage } from '../../text/language'

const barCls = 'block h-3 rounded-full bg-slate-200'
/** Names differ in length. */
const WIDTHS = ['45%', '60%', '38%', '52%', '66%', '42%', '57%', '48%']

/** Records that are on their way, as outlines. What comes at once shows none. */
export function Outline({ lines = WIDTHS.length }: { lines?: number }) {
  const { t } = useLanguage()
  return (
    <div aria-busy="true" className="w-full animate-appear">
      <span className="sr-only">{t('ss_loading')}</span>
      {WIDTHS.slice(0, lines).map(width => (
        <span
          key={width}
          aria-hidden
          className="flex items-center gap-8 border-slate-100 border-b px-3 py-4 last:border-0"
        >
          <span className="grow">
            <span className={barCls} style={{ width }} />
          </span>
          <span className={`${barCls} w-16 max-md:hidden`} />
          <span className={`${barCls} w-24`} />
        </span>
      ))}
    </div>
  )
}
