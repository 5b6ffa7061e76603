/*
 * Draws the human resources dashboard from one set of figures that the caller has already loaded.
 * The counts go into the hero, the tiles, the share bars and the alert list, and the same object
 * is passed to hrInsights for the sentences. Clicking a tile sets the only state kept here, which
 * opens the dialog with the people or requests behind that number. Navigation takes two ways:
 * onTab for tabs within human resources, and onGo for the requests section.
 */
import { FileClock, Palmtree, UserPlus, Users } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { AlertList } from '../../foundation/dashboard/AlertList'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { DonutChart } from '../../foundation/dashboard/DonutChart'
import { HeroKpi } from '../../foundation/dashboard/HeroKpi'
import { InsightsPanel } from '../../foundation/dashboard/InsightsPanel'
import { insightSentence } from '../../foundation/dashboard/insights'
import { KpiGrid } from '../../foundation/dashboard/KpiGrid'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { lazyScreen } from '../../foundation/kit/screens/lazyScreen'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { StatusBadge } from '../../foundation/records/statuses'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { formatInt } from '../../foundation/text/numbers'
import type { Workspace } from '../../foundation/workspace'
import { requestName } from '../../requests/requestName'
import { REQUEST_STATUSES } from '../../requests/requestStatuses'
import type { BehindFigure } from './FigureBehind'
import { expiringDocs, type HrFigures, hrInsights, notRecorded } from './hrFigures'
import { hrDashboardText } from './texts'

/**
 * The dialog's module is fetched through a dynamic import instead of being bundled with the
 * dashboard. The BehindFigure import above is a type import and is erased, so it does not undo
 * this; a plain import of the component would.
 */
const FigureBehind = lazyScreen(() => import('./FigureBehind'), 'FigureBehind', null)

interface HrDashboardProps {
  /**
   * The one source for each number on the page, so the tiles, bars and insights agree with each
   * other.
   */
  figures: HrFigures
  /** Opens another tab of human resources. */
  onTab: (tab: string) => void
  /**
   * Takes a section name and the place within it, such as the requests section with a tab and, for
   * a single request, its openId.
   */
  onGo: Workspace['navigation']['goTab']
}

/** The company's people today: who is there, what is asked for, and what ends soon. */
export function HrDashboard({ figures, onTab, onGo }: HrDashboardProps) {
  const { lang } = useLanguage()
  // Undefined means that no dialog is open. Closing sets it back to undefined, which also unmounts
  // the dialog.
  const [behind, setBehind] = useState<BehindFigure>()
  // The test is for undefined and not for falsiness, so a count of 0 is still written as a number.
  // Without a count the placeholder is filled with an empty string.
  const text = (key: Parameters<typeof hrDashboardText>[1], n?: number) =>
    fillCounts(hrDashboardText(lang, key), { n: n === undefined ? '' : formatInt(n) })

  const { total, newThisMonth, present, absent, onLeave, openRequests, recent, anniversaries } = figures
  // Returns a handler instead of navigating at once, so openRequestsTab('approvals') can be called
  // while rendering and passed straight to the alert list.
  const openRequestsTab = (tab: string) => () => onGo('requests', { tab })
  // Serves the alerts about documents and hire dates and also a click on a person in the dialog.
  // It opens the list as a whole and passes no employee along.
  const openList = () => onTab('list')
  const viewAll = (onClick: () => void) => (
    <button type="button" onClick={onClick} className={`${secondaryBtnCls} ${compactBtnCls}`}>
      {text('all')}
    </button>
  )
  // The icon is added by the caller. Typing the id as BehindFigure ties each tile to a list that
  // the dialog can show.
  const tile = (id: BehindFigure, label: string, value: number) => ({
    id,
    label,
    value: formatInt(value),
    // The tile's own id is what selects the dialog's content, so the two cannot drift apart.
    onClick: () => setBehind(id),
  })

  // The four attendance bars share the total as their base. With total 10, present 7, absent 1 and
  // on leave 1, notRecorded gives 1 and the bars are 70, 10, 10 and 10 percent wide. Insight texts
  // are looked up as i_ plus the insight's id, so a new id in hrInsights needs a matching text. A
  // recent request whose type is null gets its name from its type_code. An anniversary 0 days away
  // reads as today instead of as a count.
  return (
    <div data-testid="hr-dashboard" className="grid grid-cols-1 gap-4">
      <HeroKpi
        testId="hr-hero"
        title={text('hero')}
        value={formatInt(total)}
        caption={text('heroCap')}
        chips={[
          [text('presChip'), formatInt(present)],
          [text('newMonth'), formatInt(newThisMonth)],
          [text('openReq'), formatInt(openRequests)],
        ]}
      />
      <KpiGrid
        items={[
          { ...tile('hr-total', text('total'), total), icon: Users },
          { ...tile('hr-new', text('newMonth'), newThisMonth), icon: UserPlus },
          { ...tile('hr-open', text('openReq'), openRequests), icon: FileClock },
          { ...tile('hr-leave', text('onLeave'), onLeave), icon: Palmtree },
        ]}
      />
      <InsightsPanel
        title={text('ins')}
        badge={text('insBadge')}
        empty={text('empty')}
        items={hrInsights(figures).map(({ id, tone, params }) => ({
          id,
          tone,
          text: insightSentence(hrDashboardText(lang, `i_${id}`), params),
        }))}
      />
      <div className="grid grid-cols-1 gap-4 lg:grid-cols-3">
        <DashCard testId="hr-dept" title={text('byDept')}>
          <DonutChart
            slices={figures.departments}
            total={total}
            center={formatInt(total)}
            nameOf={name => name}
            empty={text('empty')}
          />
        </DashCard>
        <DashCard testId="hr-att" title={text('attToday')} action={viewAll(() => onTab('attendance'))}>
          <ul className="grid gap-3 text-sm">
            <ShareBar label={text('present')} value={present} of={total} colour="#4A2FE0" />
            <ShareBar label={text('absent')} value={absent} of={total} colour="#9C85FF" />
            <ShareBar label={text('leave')} value={onLeave} of={total} colour="#7B5CFF" />
            <ShareBar label={text('none')} value={notRecorded(figures)} of={total} colour="#D6E4F9" />
          </ul>
        </DashCard>
        <DashCard testId="hr-tasks" title={text('tasks')}>
          <AlertList
            empty={text('empty')}
            items={[
              [figures.leaveApprovals, text('t_leave'), openRequestsTab('approvals')],
              [figures.departmental, text('t_dept'), openRequestsTab('departments')],
              [figures.pendingHiring, text('t_vac'), () => onTab('recruitment')],
              [expiringDocs(figures), text('t_docs'), openList],
              [figures.missingHireDate, text('t_hire'), openList],
            ]}
          />
        </DashCard>
        <DashCard testId="hr-recent" title={text('recent')} action={viewAll(openRequestsTab('all'))}>
          <Lines empty={text('empty')}>
            {recent.map(({ id, requester_name, type, type_code, status }) => (
              <Line
                key={id}
                name={shownPerson(requester_name, lang)}
                about={type?.[lang] ?? requestName(lang, [], { type_code })}
              >
                <StatusBadge of={REQUEST_STATUSES} status={status} />
              </Line>
            ))}
          </Lines>
        </DashCard>
        <DashCard testId="hr-ann" title={text('ann')}>
          <Lines empty={text('empty')}>
            {anniversaries.map(({ id, name, department, years, days }) => (
              <Line key={id} name={name} about={department}>
                {text('yr', years)} · {days === 0 ? text('today_') : text('in_d', days)}
              </Line>
            ))}
          </Lines>
        </DashCard>
        <DashCard testId="hr-docs" title={text('docs')}>
          <ul className="divide-y divide-slate-100 text-sm">
            {(['iqama', 'passport', 'kafala'] as const).map(kind => (
              <li key={kind} className="flex justify-between py-2">
                {text(kind)}
                <b className={figures[kind] > 0 ? 'text-rose-700' : 'text-slate-600'}>{formatInt(figures[kind])}</b>
              </li>
            ))}
          </ul>
        </DashCard>
      </div>
      {behind && (
        <FigureBehind
          figure={behind}
          figures={figures}
          onEmployee={openList}
          onRequest={openId => onGo('requests', { tab: 'all', openId })}
          onClose={() => setBehind(undefined)}
        />
      )}
    </div>
  )
}

/**
 * One labelled bar whose filled part is value as a share of of. It draws a list item, so it has to
 * stand inside a list.
 */
function ShareBar({ label, value, of, colour }: { label: string; value: number; of: number; colour: string }) {
  // The base is at least 1, so an empty company gives 0 / 1 and a width of 0% instead of NaN. A
  // value of 3 out of 10 gives 30%. The width has no upper limit in the calculation, but the track
  // hides whatever runs past its end.
  return (
    <li className="grid gap-1">
      <span className="flex justify-between text-slate-600">
        {label}
        <b className="text-slate-900">{formatInt(value)}</b>
      </span>
      <span className="h-2 overflow-hidden rounded-full bg-slate-100">
        <span
          className="block h-full rounded-full"
          style={{ width: `${(value / Math.max(of, 1)) * 100}%`, background: colour }}
        />
      </span>
    </li>
  )
}

/**
 * Tells an empty list by children.length, which works because the callers pass a single mapped
 * array as the only child. A second child beside it would make the length 2 even when the mapped
 * array is empty, and the note would no longer appear.
 */
const Lines = ({ empty, children }: { empty: string; children: ReactNode[] }) =>
  children.length === 0 ? <EmptyNote text={empty} /> : <ul className="divide-y divide-slate-100 text-sm">{children}</ul>

/**
 * The bdi elements isolate the direction of the name and the detail, so a Latin name in an Arabic
 * page, or the reverse, does not reorder the text around it. Without min-w-0 the flexible part
 * could not shrink below its text, and truncate would have no effect.
 */
const Line = ({ name, about, children }: { name: string; about: string; children: ReactNode }) => (
  <li className="flex items-center gap-3 py-2">
    <span className="min-w-0 grow leading-5">
      <bdi className="block truncate font-medium text-slate-900">{name}</bdi>
      <bdi className="block truncate text-slate-600 text-xs">{about}</bdi>
    </span>
    <span className="shrink-0 text-slate-600 text-xs">{children}</span>
  </li>
)
