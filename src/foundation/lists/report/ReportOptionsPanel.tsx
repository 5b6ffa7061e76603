/*
 * Draws the form for a report's columns, sorting, grouping and conditions. It holds no state: each
 * control shows what `options` and `sort` say, and each change goes up through `onChange` or
 * `onSort` as a whole new value, which has to come back as props before the form shows it. Changes
 * take effect at once, so closing has nothing to save. The sort travels apart from the other
 * options, and a reset therefore has to clear both.
 */
import { Plus, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { AmountInput } from '../../forms/AmountInput'
import { Segments } from '../../kit/Segments'
import { cardCls, iconBtnCls, inputCls, secondaryBtnCls } from '../../kit/theme'
import { useLanguage } from '../../text/language'
import { pickLang } from '../../text/pickLang'
import { type AnyColumn, isNumericType } from '../table/columns'
import type { Sort, SortDirection } from '../table/sorting'
import { NO_OPTIONS } from '../table/useReportRows'
import { reportOptionsText, reportText } from '../texts'
import { OPERATOR_LABELS, operatorsFor, type ReportCondition, type ReportOptions, takesValue } from './reportOptions'

const SORT_DIRECTIONS: SortDirection[] = ['asc', 'desc']

interface ReportOptionsPanelProps<Row extends object> {
  /**
   * Start of the test ids. Those of the conditions also end in their position, which shifts when
   * an earlier condition is removed.
   */
  id: string
  columns: AnyColumn<Row>[]
  /**
   * `hidden` lists column keys, `group` is one column key or empty for no grouping, and `conds`
   * may hold rows that are only half filled in.
   */
  options: ReportOptions
  /**
   * Takes the complete options, not a part of them, so each caller spreads the present ones first.
   * Otherwise a change to the grouping would lose the conditions.
   */
  onChange: (options: ReportOptions) => void
  sort: Sort | undefined
  /**
   * Another column keeps the present direction; from no sorting at all it begins with 'asc'. The
   * empty choice gives undefined, which also takes the direction buttons away.
   */
  onSort: (sort: Sort | undefined) => void
  onClose: () => void
}

/** Where a user chooses what a report shows: on the screen and on paper alike. */
export function ReportOptionsPanel<Row extends object>(props: ReportOptionsPanelProps<Row>) {
  const { id, options, onChange, sort, onSort, onClose } = props
  const { lang } = useLanguage()
  // Columns with `noExport` are offered nowhere in the panel, neither to hide nor to sort, group
  // or filter by. Looking up a condition's column goes through this shorter list too.
  const columns = props.columns.filter(column => !column.noExport)
  // The selects for sorting, grouping and conditions share these options, but each passes its own
  // selection: sorting leaves out `noSort` columns, grouping leaves out numeric ones, conditions
  // take them all.
  const columnOptions = (offered: AnyColumn<Row>[]) =>
    offered.map(column => (
      <option key={column.key} value={column.key}>
        {pickLang(column.label, lang)}
      </option>
    ))

  // Changes one condition by its position, as conditions have no id. Fields not named in `changes`
  // stay, and so do the other conditions: with { value: '5' } at 1, the condition at 0 is passed
  // on as the same object.
  const setCondition = (position: number, changes: Partial<ReportCondition>) =>
    onChange({ ...options, conds: options.conds.map((cond, at) => (at === position ? { ...cond, ...changes } : cond)) })

  return (
    <section
      data-testid={`${id}-options-panel`}
      aria-label={reportOptionsText(lang, 'btn')}
      className={`${cardCls} grid gap-5 p-4 text-sm`}
    >
      <Choice title={reportOptionsText(lang, 'cols')}>
        {columns.map(({ key, label }) => {
          // The list names what is hidden, not what is shown, so a column it doesn't mention is
          // visible. With ['a'] hidden, unticking b gives ['a', 'b'], and ticking a again leaves
          // ['b'].
          const hidden = options.hidden.includes(key)
          return (
            <label key={key} className="flex cursor-pointer items-center gap-2 py-1 pointer-coarse:py-2.5">
              <input
                type="checkbox"
                data-testid={`${id}-col-${key}`}
                checked={!hidden}
                onChange={() =>
                  onChange({
                    ...options,
                    hidden: hidden ? options.hidden.filter(other => other !== key) : [...options.hidden, key],
                  })
                }
                className="size-4 accent-brand"
              />
              {pickLang(label, lang)}
            </label>
          )
        })}
      </Choice>

      <div className="grid gap-5 md:grid-cols-2">
        <Choice title={reportOptionsText(lang, 'sort')}>
          <select
            data-testid={`${id}-sort-col`}
            aria-label={reportOptionsText(lang, 'sort')}
            value={sort?.key ?? ''}
            onChange={({ target }) => onSort(target.value ? { key: target.value, dir: sort?.dir ?? 'asc' } : undefined)}
            className={`${inputCls} sm:w-56`}
          >
            <option value="">{reportOptionsText(lang, 'none')}</option>
            {columnOptions(columns.filter(column => !column.noSort))}
          </select>
          {sort && (
            <Segments
              label={reportOptionsText(lang, 'sort')}
              options={SORT_DIRECTIONS.map(key => ({ key, label: reportOptionsText(lang, key) }))}
              selected={sort.dir}
              onSelect={dir => onSort({ ...sort, dir })}
              testId={`${id}-sort`}
            />
          )}
        </Choice>

        <Choice title={reportOptionsText(lang, 'group')}>
          <select
            data-testid={`${id}-group`}
            aria-label={reportOptionsText(lang, 'group')}
            value={options.group}
            onChange={({ target }) => onChange({ ...options, group: target.value })}
            className={`${inputCls} sm:w-56`}
          >
            <option value="">{reportOptionsText(lang, 'none')}</option>
            {columnOptions(columns.filter(column => !isNumericType(column.type)))}
          </select>
        </Choice>
      </div>

      <Choice title={reportOptionsText(lang, 'cond')}>
        {options.conds.map((cond, at) => {
          // Undefined as long as no column is picked, or when the key is not among those offered.
          // Then only the column select and the remove button are drawn, as operators and the kind
          // of value box depend on the column.
          const column = columns.find(({ key }) => key === cond.key)
          // Both bounds of `between` use this box; other operators that take a value have only the
          // first. A change of operator alone keeps what was typed: going from `between` 10 and 20
          // to another operator hides the second box, but `value2` stays '20' and is there again
          // on the way back.
          const valueBox = (field: 'value' | 'value2', testId: string) => {
            const box = {
              'data-testid': `${id}-${testId}-${at}`,
              'aria-label':
                field === 'value' ? reportOptionsText(lang, 'value') : `${reportOptionsText(lang, 'value')} 2`,
              placeholder: reportOptionsText(lang, 'value'),
              value: cond[field],
              className: `${inputCls} sm:w-40`,
            }
            // Stores the text as the box reports it, without turning it into a number, so a half
            // typed value can stand in the options.
            const enter = (value: string) => setCondition(at, { [field]: value })
            // The props are the same for either box, but an amount reports its text through
            // `onText`, not through a change event.
            if (isNumericType(column?.type)) return <AmountInput {...box} signed onText={enter} />
            return <input {...box} onChange={({ target }) => enter(target.value)} />
          }
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: conditions have no id, and nothing but their values
            <div key={at} className="flex w-full flex-wrap items-center gap-2">
              <select
                data-testid={`${id}-cond-col-${at}`}
                aria-label={reportOptionsText(lang, 'pick')}
                value={cond.key}
                onChange={({ target }) => {
                  const chosen = columns.find(({ key }) => key === target.value)
                  // Starts with the first operator of the new column, so that the condition has
                  // one which fits its type. Without a column it has none.
                  const op = chosen ? operatorsFor(chosen)[0] : ''
                  // The old values go as well: a text typed for a name would mean nothing for an
                  // amount. All four fields change in one call, because a second call in the same
                  // event would start from the old `options` and undo the first.
                  setCondition(at, { key: target.value, op, value: '', value2: '' })
                }}
                className={`${inputCls} sm:w-48`}
              >
                <option value="">{reportOptionsText(lang, 'pick')}</option>
                {columnOptions(columns)}
              </select>
              {column && (
                <select
                  data-testid={`${id}-cond-op-${at}`}
                  aria-label={reportOptionsText(lang, 'cond')}
                  value={cond.op}
                  onChange={({ target }) =>
                    setCondition(at, { op: operatorsFor(column).find(operator => operator === target.value) ?? '' })
                  }
                  className={`${inputCls} sm:w-44`}
                >
                  {operatorsFor(column).map(operator => (
                    <option key={operator} value={operator}>
                      {pickLang(OPERATOR_LABELS[operator], lang)}
                    </option>
                  ))}
                </select>
              )}
              {column && takesValue(cond.op) && valueBox('value', 'cond-val')}
              {column && cond.op === 'between' && (
                <>
                  {reportOptionsText(lang, 'to')}
                  {valueBox('value2', 'cond-val2')}
                </>
              )}
              <button
                type="button"
                data-testid={`${id}-cond-remove-${at}`}
                aria-label={reportText(lang, 'remove_condition')}
                onClick={() => onChange({ ...options, conds: options.conds.filter((_, other) => other !== at) })}
                className={iconBtnCls}
              >
                <X aria-hidden className="size-4" />
              </button>
            </div>
          )
        })}
        <button
          type="button"
          data-testid={`${id}-cond-add`}
          onClick={() =>
            onChange({ ...options, conds: [...options.conds, { key: '', op: '', value: '', value2: '' }] })
          }
          className={secondaryBtnCls}
        >
          <Plus aria-hidden className="size-4" />
          {reportOptionsText(lang, 'add')}
        </button>
      </Choice>

      <div className="flex gap-2 border-t border-slate-200 pt-4">
        <button
          type="button"
          data-testid={`${id}-options-reset`}
          onClick={() => {
            // Shows all columns again and drops grouping and conditions, by the defaults that the
            // report rows also know.
            onChange(NO_OPTIONS)
            // Sorting is not part of the options, so it would outlast the reset without this call.
            onSort(undefined)
          }}
          className={secondaryBtnCls}
        >
          {reportOptionsText(lang, 'reset')}
        </button>
        <button type="button" data-testid={`${id}-options-close`} onClick={onClose} className={secondaryBtnCls}>
          {reportOptionsText(lang, 'close')}
        </button>
      </div>
    </section>
  )
}

/**
 * A titled group of controls. The fieldset and its legend tie the title to them for screen readers
 * too.
 */
const Choice = ({ title, children }: { title: string; children: ReactNode }) => (
  <fieldset>
    <legend className="mb-2 font-medium text-slate-800">{title}</legend>
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2">{children}</div>
  </fieldset>
)
