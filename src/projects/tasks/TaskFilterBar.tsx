import { CheckField } from '../../foundation/forms/CheckField'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { ReportToolbar } from '../../foundation/lists/report/ReportToolbar'
import { type Bilingual, type Lang, useLanguage } from '../../foundation/text/language'
import {
  DEFAULT_TASK_FILTER,
  TASK_GROUPINGS,
  TASK_ORDERS,
  TASK_PRIORITIES,
  TASK_STAGES,
  type TaskFilter,
  type TaskGrouping,
  type TaskOrder,
  taskFilterActive,
  UNASSIGNED,
} from './taskRules'
import { type TaskTextKey, taskText } from './texts'

export interface ListOrder {
  groupBy: TaskGrouping
  sortKey: TaskOrder
}

interface TaskFilterBarProps {
  filter: TaskFilter
  onFilter: (filter: TaskFilter) => void
  assignees: string[]
  /** How the list is put in order; the other views have an order of their own. */
  order: ListOrder | null
  onOrder: (order: ListOrder) => void
  /** How many of the tasks are shown. */
  shown: number
  all: number
}

const choices = (of: Record<string, Bilingual>, lang: Lang): [string, string][] =>
  Object.entries(of).map(([key, label]) => [key, label[lang] ?? key])

/** What the four views of a project's tasks show. */
export function TaskFilterBar({ filter, onFilter, assignees, order, onOrder, shown, all }: TaskFilterBarProps) {
  const { lang } = useLanguage()
  const text = (key: TaskTextKey) => taskText(lang, key)
  const change = (changes: Partial<TaskFilter>) => onFilter({ ...filter, ...changes })

  const select = (
    testId: string,
    label: TaskTextKey,
    value: string,
    options: [string, string][],
    onChoose: (value: never) => void,
  ) => (
    <select
      data-testid={testId}
      aria-label={text(label)}
      value={value}
      onChange={({ target }) => onChoose(target.value as never)}
      className={`${inputCls} w-auto! max-w-44`}
    >
      {options.map(([key, name]) => (
        <option key={key} value={key}>
          {name}
        </option>
      ))}
    </select>
  )

  return (
    <div data-testid="prj-filters">
      <ReportToolbar
        controls={
          <>
            <SearchBox testId="prj-f-q" value={filter.q} onChange={q => change({ q })} placeholder={text('search')} />
            {select(
              'prj-f-assignee',
              'assignee',
              filter.assignee,
              [
                ['', text('all_assignees')],
                [UNASSIGNED, text('unassigned')],
                ...assignees.map((name): [string, string] => [name, name]),
              ],
              assignee => change({ assignee }),
            )}
            {select(
              'prj-f-priority',
              'priority',
              filter.priority,
              [['', text('all_priorities')], ...choices(TASK_PRIORITIES, lang)],
              priority => change({ priority }),
            )}
            {select(
              'prj-f-stage',
              'stage',
              filter.stage,
              [['', text('all_stages')], ...choices(TASK_STAGES, lang)],
              stage => change({ stage }),
            )}
            <CheckField
              testId="prj-f-overdue"
              label={text('overdue_only')}
              checked={filter.overdue}
              onChange={overdue => change({ overdue })}
            />
            <CheckField
              testId="prj-f-done"
              label={text('show_done')}
              checked={filter.showDone}
              onChange={showDone => change({ showDone })}
            />
            {order && (
              <>
                {select('prj-group-by', 'group_by', order.groupBy, choices(TASK_GROUPINGS, lang), groupBy =>
                  onOrder({ ...order, groupBy }),
                )}
                {select('prj-sort', 'order', order.sortKey, choices(TASK_ORDERS, lang), sortKey =>
                  onOrder({ ...order, sortKey }),
                )}
              </>
            )}
            {taskFilterActive(filter) && (
              <button
                type="button"
                data-testid="prj-f-clear"
                onClick={() => onFilter(DEFAULT_TASK_FILTER)}
                className={secondaryBtnCls}
              >
                {text('clear')}
              </button>
            )}
            <bdi dir="ltr" data-stays data-testid="prj-f-count" className="text-slate-600 text-sm">
              {shown}/{all}
            </bdi>
          </>
        }
        output={null}
      />
    </div>
  )
}
