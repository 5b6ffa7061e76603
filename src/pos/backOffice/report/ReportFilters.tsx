import type { Branch, PosRegister } from '../../../foundation/backend/schema'
import { ChoiceOption } from '../../../foundation/forms/ChoiceOption'
import { Segments } from '../../../foundation/kit/Segments'
import { inputCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { PeriodFields } from '../../../foundation/lists/filters/PeriodFields'
import type { DateRange } from '../../../foundation/lists/filters/periods'
import { addDays, todayISO } from '../../../foundation/text/dates'
import { useLanguage } from '../../../foundation/text/language'
import { coded } from '../../../foundation/text/ltr'
import type { Grouping } from './registerReport'
import { reportText } from './texts'

export interface ReportFilter extends DateRange {
  /** Ids, or '' for all. */
  branch: string
  register: string
  grouping: Grouping
}

interface ReportFiltersProps {
  filter: ReportFilter
  onChange: (filter: ReportFilter) => void
  branches: Branch[]
  registers: PosRegister[]
}

const PRESETS = {
  today: () => ({ from: todayISO(), grouping: 'day' }),
  this_month: () => ({ from: `${todayISO().slice(0, 7)}-01`, grouping: 'day' }),
  last_year: () => ({ from: addDays(-364), grouping: 'month' }),
} satisfies Record<string, () => Partial<ReportFilter>>

/** Which sales the report is about. */
export function ReportFilters({ filter, onChange, branches, registers }: ReportFiltersProps) {
  const { lang } = useLanguage()
  const set = (changes: Partial<ReportFilter>) => onChange({ ...filter, ...changes })

  return (
    <div className="flex flex-wrap items-center gap-2">
      <PeriodFields id="rep" period={filter} onChange={({ from, to }) => set({ from, to })} required />
      <select
        data-testid="rep-branch"
        aria-label={reportText(lang, 'branch')}
        value={filter.branch}
        onChange={({ target }) => set({ branch: target.value, register: '' })}
        className={`${inputCls} max-sm:min-w-0 max-sm:flex-1 max-sm:basis-32 sm:w-44`}
      >
        <option value="">{reportText(lang, 'all_branches')}</option>
        {branches.map(({ id, code, name }) => (
          <ChoiceOption key={id} value={id} text={coded(code ?? '', name)} />
        ))}
      </select>
      <select
        data-testid="rep-register"
        aria-label={reportText(lang, 'register_filter')}
        value={filter.register}
        onChange={({ target }) => set({ register: target.value })}
        className={`${inputCls} max-sm:min-w-0 max-sm:flex-1 max-sm:basis-32 sm:w-40`}
      >
        <option value="">{reportText(lang, 'all_registers')}</option>
        {registers
          .filter(({ branch_id }) => !filter.branch || branch_id === filter.branch)
          .map(({ id, code }) => (
            <option key={id} value={id}>
              {code}
            </option>
          ))}
      </select>
    </div>
  )
}

/** The usual periods, and whether days or months are told. */
export function ReportGrouping({ filter, onChange }: Pick<ReportFiltersProps, 'filter' | 'onChange'>) {
  const { lang } = useLanguage()
  return (
    <>
      <Segments
        label={reportText(lang, 'grouping')}
        options={[
          { key: 'day', label: reportText(lang, 'by_day') },
          { key: 'month', label: reportText(lang, 'by_month') },
        ]}
        selected={filter.grouping}
        onSelect={grouping => onChange({ ...filter, grouping })}
        testId="rep-by"
      />
      <div className="flex flex-wrap gap-2">
        {(['today', 'this_month', 'last_year'] as const).map(key => (
          <button
            key={key}
            type="button"
            data-testid={`rep-preset-${key}`}
            onClick={() => onChange({ ...filter, to: todayISO(), ...PRESETS[key]() })}
            className={secondaryBtnCls}
          >
            {reportText(lang, key)}
          </button>
        ))}
      </div>
    </>
  )
}
