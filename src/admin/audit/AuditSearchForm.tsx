/*
 * Holds the choices of an audit search while they are being made and hands them on only when
 * asked. Each list and the date fields write into one filter in local state through `change`.
 * Submitting passes a copy of it to `onSearch`, while clearing resets it and passes null. Users,
 * tables and fields are offered from `choices`, so those lists hold nothing but "all" until it
 * arrives. Actions and periods come from fixed tables and are there from the start.
 */
import { Search } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import type { Procedures } from '../../foundation/backend/schema'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { inputCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { PeriodFields } from '../../foundation/lists/filters/PeriodFields'
import { type Bilingual, useLanguage } from '../../foundation/text/language'
import { codeOrder } from '../../foundation/text/order'
import { pickLang } from '../../foundation/text/pickLang'
import { AUDIT_ACTIONS } from './auditLabels'
import { type NameOf, tableLabel } from './auditReport'
import { AUDIT_PERIODS, type AuditFilter, EVERYTHING } from './auditSearch'
import { auditText } from './texts'

interface AuditSearchFormProps {
  /** What the log holds; null until it is known. */
  choices: Procedures['audit_summary']['Returns'] | null
  /**
   * Names the options of the field list, which is therefore sorted by what people read and not by
   * column name.
   */
  nameOf: NameOf
  /** Null takes the results away. */
  onSearch: (filter: AuditFilter | null) => void
}

/** By whom, what, how, where and when; nothing is sought before the button is pressed. */
export function AuditSearchForm({ choices, nameOf, onSearch }: AuditSearchFormProps) {
  const { lang } = useLanguage()
  const [filter, setFilter] = useState(EVERYTHING)
  const text = (key: Parameters<typeof auditText>[1]) => auditText(lang, key)
  // Merging into the current state keeps two changes made in one event from undoing each other.
  // The loose type lets a list send one computed key and the date fields send theirs, so the
  // compiler doesn't check the keys.
  const change = (changes: object) => setFilter(current => ({ ...current, ...changes }))

  // Keeps the order it is given, so the periods run from "all" to "custom", whereas `found` sorts
  // by label.
  const named = (labels: readonly (readonly [string, Bilingual])[]) =>
    labels.map(([value, label]): [string, string] => [value, pickLang(label, lang)])
  /** As the log names them, in the order of what is shown. */
  const found = (values: string[] = [], nameIt = (value: string) => value) =>
    values.map((value): [string, string] => [value, nameIt(value)]).sort(([, a], [, b]) => codeOrder(a, b))

  // The key picks the value shown, the part of the filter that changes and the test id.
  // AUDIT_PERIODS brings its own "all", so adding one here would show it twice.
  const list = (key: keyof AuditFilter, label: string, options: [string, string][]) => (
    <FieldLabel label={label}>
      <select
        data-testid={`audit-${key}`}
        value={filter[key]}
        onChange={({ target }) => change({ [key]: target.value })}
        className={inputCls}
      >
        {key !== 'period' && <option value="all">{text('all')}</option>}
        {options.map(([value, shown]) => (
          <option key={value} value={value}>
            {shown}
          </option>
        ))}
      </select>
    </FieldLabel>
  )

  // Without `preventDefault` the browser would submit the form itself and reload the page. Dates
  // of a custom range stay in the filter after another period is picked; `auditPeriodRange` reads
  // them for "custom" alone.
  function search(event: FormEvent) {
    event.preventDefault()
    onSearch({ ...filter })
  }

  function clear() {
    setFilter(EVERYTHING)
    onSearch(null)
  }

  return (
    <form onSubmit={search} className="grid items-end gap-3 *:mb-0 sm:grid-cols-2 lg:grid-cols-5">
      {list('actor', text('user'), found(choices?.actors))}
      {list(
        'table',
        text('table'),
        found(choices?.tables, table => tableLabel(table, lang)),
      )}
      {list('action', text('action'), named(Object.entries(AUDIT_ACTIONS)))}
      {list('field', text('changed_field'), found(choices?.fields, nameOf))}
      {list('period', text('period'), named(AUDIT_PERIODS))}
      {filter.period === 'custom' && (
        <div className="sm:col-span-2 lg:col-span-3">
          <PeriodFields id="audit" period={filter} onChange={change} />
        </div>
      )}
      <div className="flex gap-2">
        <button type="submit" data-testid="audit-search" className={primaryBtnCls}>
          <Search aria-hidden className="size-4" />
          {text('search')}
        </button>
        <button type="button" data-testid="audit-clear" onClick={clear} className={secondaryBtnCls}>
          {text('clear')}
        </button>
      </div>
    </form>
  )
}
