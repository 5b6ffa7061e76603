/*
 * Shows whether the server's billing job is running, and sums up the templates for somebody who
 * takes them over. The templates that aren't stopped are sorted into overlapping checks, and both
 * the tiles and the hand-over list read from these. Whoever may issue invoices can mark them
 * reviewed in one go. The rules at the bottom are fixed texts.
 */
import { Check, CircleAlert } from 'lucide-react'
import { useState } from 'react'
import type { RecurringTemplate } from '../../foundation/backend/schema'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { KpiTile } from '../../foundation/dashboard/KpiTile'
import { StepButton } from '../../foundation/forms/StepButton'
import { Notice } from '../../foundation/kit/notices/Notice'
import { primaryBtnCls } from '../../foundation/kit/theme'
import { fillCounts } from '../../foundation/text/fillCounts'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { formatInt } from '../../foundation/text/numbers'
import { controlText } from './managerTexts'
import type { RecurringTables } from './recurringTables'
import { isTemplateActive } from './schedule'
import { isAutoIssuing, isOpenEnded, needsReview } from './templateChecks'

interface ControlTabProps {
  templates: readonly RecurringTemplate[]
  /**
   * Null or undefined is allowed here, and is shown as not running.
   */
  cron: RecurringTables['cron']
  today: string
  /**
   * Decides only whether the button for reviewing is offered; the figures are shown either way.
   */
  canIssue: boolean
  onReviewAll: () => Promise<void>
}

/**
 * The names are keys of texts, listed in the order of display. With "as const" they stay literal
 * types and don't widen to plain strings.
 */
const RULES = ['rule_remind', 'rule_end', 'rule_credit', 'rule_failure', 'rule_log', 'rule_resume'] as const

/** Whether the server bills by itself, and what whoever takes over the templates should look at. */
export function ControlTab({ templates, cron, today, canIssue, onReviewAll }: ControlTabProps) {
  const { lang } = useLanguage()
  const [reviewing, setReviewing] = useState(false)
  // Paused templates still count as live; only stopped ones are left out, here and in all the
  // checks below.
  const live = templates.filter(({ status }) => status !== 'stopped')
  // One template can be in several lists: an active one that bills by itself and has no end is in
  // both auto and open. The open list asks for an active template as well, while auto and review
  // leave that to their own checks.
  const checks = {
    auto: live.filter(isAutoIssuing),
    open: live.filter(template => isTemplateActive(template) && isOpenEnded(template)),
    review: live.filter(template => needsReview(template, today)),
    paused: live.filter(({ status }) => status === 'paused'),
  }
  // An installed scheduler isn't enough: at least one of its jobs has to be active. With an empty
  // job list, some gives false and the warning is shown.
  const isRunning = cron?.installed === true && cron.jobs.some(({ active }) => active)
  // Shortens the stored time to the minute without converting its zone: '2026-05-10T03:00:00'
  // becomes '2026-05-10 03:00'. Without a last run this stays empty, and the notice says that
  // there was none yet.
  const lastRun = cron?.last_run && ltr(cron.last_run.replace('T', ' ').slice(0, 16))

  async function reviewAll() {
    setReviewing(true)
    await onReviewAll()
    setReviewing(false)
  }

  return (
    <div data-testid="rec-control" className="grid grid-cols-1 gap-4">
      <Notice
        testId="rec-cron-status"
        tone={isRunning ? 'good' : 'warn'}
        title={controlText(lang, isRunning ? 'running' : 'not_running')}
      >
        {isRunning
          ? fillTemplate(controlText(lang, 'runs_daily'), { last: lastRun || controlText(lang, 'none_yet') })
          : controlText(lang, 'how_to_run')}
      </Notice>
      <div className="grid grid-cols-2 gap-2 sm:gap-3 md:grid-cols-4">
        <KpiTile label={controlText(lang, 'live')} value={formatInt(live.length)} />
        {(['auto', 'open', 'review'] as const).map(key => (
          <KpiTile
            key={key}
            label={controlText(lang, key)}
            value={formatInt(checks[key].length)}
            bad={checks[key].length > 0}
          />
        ))}
      </div>
      <DashCard title={controlText(lang, 'hand_over')}>
        <ul className="grid gap-2 text-slate-700 text-sm leading-6">
          {(['auto', 'open', 'review', 'paused'] as const).map(key => {
            // Paused templates appear in this list but have no tile above.
            const found = checks[key]
            // Also chooses the text: an empty open list reads open_none, and one with two
            // templates reads open_some with n as 2 and both titles. Each key therefore needs both
            // texts.
            const isClear = found.length === 0
            const Icon = isClear ? Check : CircleAlert
            return (
              <li key={key} className="flex gap-2">
                <Icon
                  aria-hidden
                  className={`mt-1 size-4 shrink-0 ${isClear ? 'text-emerald-700' : 'text-amber-700'}`}
                />
                <span className="max-h-36 min-w-0 overflow-y-auto">
                  {fillCounts(controlText(lang, `${key}_${isClear ? 'none' : 'some'}`), {
                    n: formatInt(found.length),
                    titles: found.map(({ title }) => apart(title)).join(lang === 'ar' ? '، ' : ', '),
                  })}
                </span>
              </li>
            )
          })}
        </ul>
        {canIssue && live.length > 0 && (
          <StepButton testId="rec-review-all" disabled={reviewing} onStep={reviewAll} look={`${primaryBtnCls} mt-4`}>
            {controlText(lang, 'review_all')}
          </StepButton>
        )}
      </DashCard>
      <DashCard title={controlText(lang, 'rules')}>
        <ul className="grid list-disc gap-1 ps-5 text-slate-700 text-sm leading-6">
          {RULES.map(rule => (
            <li key={rule}>{controlText(lang, rule)}</li>
          ))}
        </ul>
      </DashCard>
    </div>
  )
}
