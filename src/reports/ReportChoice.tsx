import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { type TabKey, tabName, tabsOf } from '../foundation/access/tabs'
import { peekNavHint } from '../foundation/kit/screens/navHints'
import { cardCls, secondaryBtnCls } from '../foundation/kit/theme'
import { useMedia } from '../foundation/kit/useMedia'
import { useLanguage } from '../foundation/text/language'
import { pickLang } from '../foundation/text/pickLang'
import { REPORT_GROUPS, REPORTS } from './reportTabs'

interface ReportChoiceProps {
  open: TabKey<'reports'>
  onOpen: (key: TabKey<'reports'>) => void
}

/** All reports at a glance, in their groups. Once one is chosen, the others fold behind it. */
export function ReportChoice({ open, onOpen }: ReportChoiceProps) {
  const { t, lang } = useLanguage()
  // On a phone they would fill the screen, and a link has chosen already.
  const isWide = useMedia('(min-width: 40rem)')
  const [unfolded, setUnfolded] = useState(() => isWide && !peekNavHint('reports')?.tab)

  function choose(key: TabKey<'reports'>) {
    setUnfolded(false)
    onOpen(key)
  }

  return (
    <nav data-testid="reports-tabs" aria-label={t('reports_center_title')} className="grid grid-cols-1 gap-2">
      <button
        type="button"
        data-testid="rep-choose"
        aria-expanded={unfolded}
        onClick={() => setUnfolded(!unfolded)}
        className={`${secondaryBtnCls} justify-between! justify-self-start max-sm:w-full`}
      >
        {tabName('reports', open, lang)}
        <ChevronDown aria-hidden className={`size-4 transition-transform ${unfolded ? 'rotate-180' : ''}`} />
      </button>
      <div hidden={!unfolded} className="columns-2 gap-2 xl:grid xl:grid-cols-[repeat(4,auto)] xl:gap-3">
        {REPORT_GROUPS.map(group => (
          <section
            key={group.key}
            data-testid={`rep-group-${group.key}`}
            className={`${cardCls} min-w-0 break-inside-avoid p-1.5 max-xl:mb-2`}
          >
            <h2 className="px-2 pt-0.5 pb-1 font-medium text-slate-500 text-xs">{pickLang(group.label, lang)}</h2>
            {tabsOf('reports')
              .filter(tab => tab.group === group.key)
              .map(({ key, ...tab }) => {
                const Icon = REPORTS[key].icon
                return (
                  <button
                    key={key}
                    type="button"
                    data-testid={`rep-tab-${key}`}
                    aria-pressed={key === open}
                    onClick={() => choose(key)}
                    className="flex w-full cursor-pointer items-center gap-2 rounded-lg px-2 py-1 text-start text-slate-700 text-sm leading-5 transition-colors pointer-coarse:min-h-10 hover:bg-slate-100 aria-pressed:bg-brand aria-pressed:font-medium aria-pressed:text-white"
                  >
                    <Icon aria-hidden className="size-4 shrink-0" />
                    {tab[lang]}
                  </button>
                )
              })}
          </section>
        ))}
      </div>
    </nav>
  )
}
