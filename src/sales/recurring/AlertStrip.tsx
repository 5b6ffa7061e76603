/*
 * Lists the alerts of the recurring templates, each with the icon and colour of its level. Only
 * the first few are shown until the user opens the rest, and the same button folds them again. An
 * alert that asks for a review can be answered on the spot, if the caller allows it.
 */
import { CircleAlert, Info, type LucideIcon, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { StepButton } from '../../foundation/forms/StepButton'
import { cardCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { pickLang } from '../../foundation/text/pickLang'
import { managerText } from './managerTexts'
import type { RecurringAlert } from './recurringAlerts'

/**
 * The record is keyed by the level type, so a level added there doesn't compile until it has a
 * look here.
 */
const LOOKS: Record<RecurringAlert['level'], { Icon: LucideIcon; look: string }> = {
  danger: { Icon: CircleAlert, look: 'text-rose-700' },
  warn: { Icon: TriangleAlert, look: 'text-amber-700' },
  info: { Icon: Info, look: 'text-brand' },
}
/**
 * With 6 alerts, 4 are shown and a button offers all 6; with 4 or fewer there is no button.
 */
const FEW = 4

interface AlertStripProps {
  /**
   * They are shown in the order given, without sorting. The caller has to put the worst first, or
   * they may end up behind the button.
   */
  alerts: RecurringAlert[]
  /** Notes that somebody looked at a template; absent for who may not. */
  onReviewed?: (template: { id: string }) => unknown
}

/** What somebody should know of the templates, the worst first. */
export function AlertStrip({ alerts, onReviewed }: AlertStripProps) {
  const { lang } = useLanguage()
  const [all, setAll] = useState(false)
  // This return has to stay below the hooks, as React needs the same hooks to run on every render,
  // also when the alerts come or go.
  if (alerts.length === 0) return null
  return (
    <section data-testid="rec-alerts" aria-label={managerText(lang, 'alerts')} className={`${cardCls} px-3 py-1.5`}>
      <ul className="divide-y divide-slate-100">
        {alerts.slice(0, all ? undefined : FEW).map((alert, at) => {
          const { Icon, look } = LOOKS[alert.level]
          // The button for a review needs all three: an alert of that kind, a template that it
          // belongs to, and a handler from the caller.
          const { kind, template_id } = alert
          return (
            <li
              // biome-ignore lint/suspicious/noArrayIndexKey: a template can fail several times
              key={`${alert.id} ${at}`}
              data-testid={`rec-alert-${kind}`}
              className="flex items-center gap-2.5 py-1.5 text-slate-800 text-sm leading-6"
            >
              <Icon aria-hidden className={`size-4 shrink-0 ${look}`} />
              <span className={`min-w-0 grow break-words ${alert.level === 'danger' ? 'text-rose-800' : ''}`}>
                {pickLang(alert, lang)}
              </span>
              {kind === 'review' && template_id && onReviewed && (
                <StepButton onStep={() => onReviewed({ id: template_id })}>{managerText(lang, 'reviewed')}</StepButton>
              )}
            </li>
          )
        })}
      </ul>
      {alerts.length > FEW && (
        <button
          type="button"
          data-testid="rec-alerts-more"
          aria-expanded={all}
          onClick={() => setAll(!all)}
          className="cursor-pointer py-1.5 font-medium text-brand text-sm hover:underline"
        >
          {all ? managerText(lang, 'fewer') : fillTemplate(managerText(lang, 'all_alerts'), { n: alerts.length })}
        </button>
      )}
    </section>
  )
}
