/*
 * Draws the head of a project: the way back, its code and name, badges for its status and health,
 * and the buttons to move it on, edit it or unfold the rest. The row arrives fully reckoned, so
 * the head just picks which warnings hold and which step comes next. One open flag is shared with
 * the overview card below, and both unfold together. Changes leave through the callbacks; the head
 * writes nothing itself.
 */
import { ArrowLeft, ArrowRight, ChevronDown, Pencil } from 'lucide-react'
import { useState } from 'react'
import type { Project } from '../foundation/backend/schema'
import { RowConfirmButton } from '../foundation/forms/RowConfirmButton'
import { StepButton } from '../foundation/forms/StepButton'
import { confirmDiscard } from '../foundation/forms/unsavedGuard'
import { Badge, type BadgeTone } from '../foundation/kit/Badge'
import { iconBtnCls, secondaryBtnCls } from '../foundation/kit/theme'
import { StatusBadge } from '../foundation/records/statuses'
import { fillCounts } from '../foundation/text/fillCounts'
import { useLanguage } from '../foundation/text/language'
import { ProjectOverviewCard } from './ProjectOverviewCard'
import type { PortfolioRow } from './portfolioRows'
import { isClosed, PROJECT_HEALTH } from './projectFigures'
import { PROJECT_STATUSES } from './projectRecord'
import { projectText } from './texts'

interface ProjectHeadProps {
  row: PortfolioRow
  today: string
  canEdit: boolean
  /**
   * Called with the next status from either step button. Its promise goes back to that button.
   */
  onStatus: (status: Project['status']) => Promise<boolean>
  /** Corrects what was typed when it was made. */
  onEdit: () => void
  /**
   * Called after confirmDiscard has agreed, so the owner of the screen need not ask about unsaved
   * input again.
   */
  onBack: () => void
}

/** What a project is and how it stands, in two lines. What has no room there shows once somebody unfolds it. */
export function ProjectHead({ row, today, canEdit, onStatus, onEdit, onBack }: ProjectHeadProps) {
  const { t, lang, dir } = useLanguage()
  const text = (key: Parameters<typeof projectText>[1]) => projectText(lang, key)
  // While this is false, the name is cut to one line, the badges are clipped to the height of one
  // row, and on a phone the step button is hidden. The chevron turns it over.
  const [open, setOpen] = useState(false)
  const { project, financials, schedule, health } = row

  // Each entry says whether it holds, its tone and its label, and those that hold appear in this
  // order after status and health. The label is also the React key, so no two may read the same.
  // With 2 overdue tasks the second one holds and carries the 2 in its text; with 0 it is left
  // out.
  const chips: [boolean, BadgeTone, string][] = [
    [financials.overBudget, 'risk', text('over_budget')],
    [schedule.overdueTasks > 0, 'warn', fillCounts(text('overdue_tasks'), { n: schedule.overdueTasks })],
    [schedule.behind, 'warn', text('behind')],
    [schedule.pastEnd, 'risk', text('past_end')],
    [!financials.linked, 'none', text('unlinked')],
  ]
  // Back points to where reading begins, which is the right in a right-to-left language.
  const Back = dir === 'rtl' ? ArrowRight : ArrowLeft
  // A planned project can become active and an active one completed. Any other status finds no
  // entry and gives undefined, so no step button appears. The cast merely lets the lookup compile
  // and does not promise that the status is one of the two.
  const next = ({ planned: 'active', active: 'completed' } as const)[project.status as 'planned' | 'active']

  // Starting work uses the plain step button, while completing puts a question first, because the
  // text calls it final. The edit button needs an open project as well as the right to edit. On a
  // phone the step button moves to the end of the wrapped row.
  return (
    <>
      <header className="flex flex-wrap items-center gap-x-2 gap-y-1 sm:flex-nowrap">
        <button
          type="button"
          data-testid="prj-back"
          aria-label={text('back')}
          title={text('back')}
          onClick={() => confirmDiscard() && onBack()}
          className={iconBtnCls}
        >
          <Back aria-hidden className="size-5" />
        </button>
        <div className="grid min-w-0 grow basis-52 gap-x-3 lg:flex lg:items-center">
          <h2
            data-testid="prj-title"
            title={project.name}
            className="flex min-w-0 items-baseline gap-1 font-semibold text-lg text-slate-900 leading-6"
          >
            <bdi className="shrink-0 font-mono text-slate-600 text-sm">{project.code}</bdi> ·{' '}
            <bdi className={open ? 'min-w-0' : 'truncate'}>{project.name}</bdi>
          </h2>
          <div
            className={`flex flex-wrap items-center gap-x-2 gap-y-1 lg:max-w-[calc(100%-12rem)] lg:shrink-0 ${open ? '' : 'h-6 overflow-clip'}`}
          >
            <StatusBadge of={PROJECT_STATUSES} status={project.status} />
            <Badge tone={PROJECT_HEALTH[health].tone} text={PROJECT_HEALTH[health][lang]} />
            {chips.map(([holds, tone, label]) => holds && <Badge key={label} tone={tone} text={label} />)}
          </div>
        </div>
        {canEdit && next && (
          <div className={`shrink-0 max-sm:order-1 ${open ? '' : 'max-sm:hidden'}`}>
            {next === 'active' ? (
              <StepButton testId="prj-to-active" onStep={() => onStatus(next)} look={`${secondaryBtnCls} py-1!`}>
                {text('start_work')}
              </StepButton>
            ) : (
              <RowConfirmButton
                testId="prj-to-completed"
                label={text('complete')}
                question={text('complete_final')}
                look={`${secondaryBtnCls} py-1!`}
                onConfirm={() => onStatus(next)}
              />
            )}
          </div>
        )}
        {canEdit && !isClosed(project) && (
          <button
            type="button"
            data-testid="prj-edit"
            aria-label={t('edit')}
            title={t('edit')}
            onClick={onEdit}
            className={iconBtnCls}
          >
            <Pencil aria-hidden className="size-4" />
          </button>
        )}
        <button
          type="button"
          data-testid="prj-more"
          aria-expanded={open}
          aria-label={t('ss_more')}
          title={t('ss_more')}
          onClick={() => setOpen(!open)}
          className={iconBtnCls}
        >
          <ChevronDown aria-hidden className={`size-5 transition-transform ${open ? 'rotate-180' : ''}`} />
        </button>
      </header>
      <ProjectOverviewCard row={row} today={today} open={open} />
    </>
  )
}
